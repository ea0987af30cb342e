#include "cloud/mail.h"

#include <curl/curl.h>

#include <ctime>

#include "cloud/errors.h"
#include "engine/data/cipher.h"
#include "engine/files/files.h"

namespace cloud {

using namespace engine;

namespace {

std::string dateLine() {
  char text[64];
  auto time = std::time(nullptr);
  std::tm utc;
  std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S +0000", gmtime_r(&time, &utc));
  return text;
}

// Returns an error message, or "" on success. `server` is the content of mail.json. It has the fields
// "server" (such as "smtps://mail.school.org") and "from". If the mail server requires a login, it also has
// "user" and "password".
std::string sendThrough(const Json& server, const std::string& to, std::string letter) {
  std::string_view rest = letter;
  auto read = [](char* into, std::size_t size, std::size_t count, void* from) {
    auto& rest = *static_cast<std::string_view*>(from);
    auto piece = rest.substr(0, size * count);
    piece.copy(into, piece.size());
    rest.remove_prefix(piece.size());
    return piece.size();
  };
  auto text = [&](std::string_view key) { return textAt(server, key); };

  auto* curl = curl_easy_init();
  auto* receivers = curl_slist_append(nullptr, ("<" + to + ">").c_str());
  curl_easy_setopt(curl, CURLOPT_URL, text("server").c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "smtp,smtps");
  // A password is sent only with TLS.
  curl_easy_setopt(curl, CURLOPT_USE_SSL, long(text("user").empty() ? CURLUSESSL_TRY : CURLUSESSL_ALL));
  // Without a password, the letter may even be sent unencrypted, so any certificate is accepted. A new mail
  // server on Debian has one that other computers don't trust.
  if (text("user").empty() && text("server").starts_with("smtp://"))
    for (auto check : {CURLOPT_SSL_VERIFYPEER, CURLOPT_SSL_VERIFYHOST}) curl_easy_setopt(curl, check, 0L);
  curl_easy_setopt(curl, CURLOPT_MAIL_FROM, ("<" + text("from") + ">").c_str());
  curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, receivers);
  if (!text("user").empty()) {
    curl_easy_setopt(curl, CURLOPT_USERNAME, text("user").c_str());
    curl_easy_setopt(curl, CURLOPT_PASSWORD, text("password").c_str());
    // By default, libcurl prefers methods such as Kerberos, which fail on many servers that offer them.
    curl_easy_setopt(curl, CURLOPT_LOGIN_OPTIONS, "AUTH=PLAIN;AUTH=LOGIN");
  }
  curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
  curl_easy_setopt(curl, CURLOPT_READFUNCTION, +read);
  curl_easy_setopt(curl, CURLOPT_READDATA, &rest);
  curl_easy_setopt(curl, CURLOPT_TIMEOUT, 20L);
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  auto result = curl_easy_perform(curl);
  if (result == CURLE_LOGIN_DENIED) {  // some servers accept only methods that don't send the password itself
    curl_easy_setopt(curl, CURLOPT_LOGIN_OPTIONS, "AUTH=CRAM-MD5;AUTH=DIGEST-MD5;AUTH=NTLM");
    result = curl_easy_perform(curl);
  }
  curl_slist_free_all(receivers);
  curl_easy_cleanup(curl);
  return result == CURLE_OK ? "" : curl_easy_strerror(result);
}

// Returns the content of mail.json, or an empty object if there is no such file. Returns nothing if it is not
// valid; the log says why.
std::optional<Json> mailServer() {
  if (!fileExists(documents / "mail.json")) return Json::object();
  auto server = parseJson(readFile(documents / "mail.json").value_or(""));
  auto has = [&](std::string_view name, std::string_view part) {
    return server && textAt(*server, name).find(part) != std::string::npos;
  };
  if (has("server", "smtp") && has("server", "://") && has("from", "@")) return server;
  print(
      "No mail can be sent, since mail.json is not valid. It has to look like this: "
      R"({"server": "smtps://mail.school.org", "from": "storymint@school.org", "user": "...", "password": "..."})");
  return {};
}

}  // namespace

void checkMailSettings() { mailServer(); }

void sendMail(const std::string& to, const std::string& subject, const std::string& text) {
  auto found = mailServer();
  if (!found) throw Refused{"The mail could not be sent."};
  auto& server = *found;
  const std::string from = server.value("from", "storymint@localhost"),
                    id = randomText(24) + from.substr(from.find('@'));
  auto letter = "Date: " + dateLine() + "\r\nFrom: Storymint <" + from + ">\r\nTo: <" + to +
                ">\r\nMessage-ID: <" + id + ">\r\nSubject: " + subject +
                "\r\nMIME-Version: 1.0\r\nContent-Type: text/plain; "
                "charset=utf-8\r\nContent-Transfer-Encoding: 8bit\r\n\r\n" +
                text;

  if (!textAt(server, "server").empty()) {
    auto error = sendThrough(server, to, letter);
    if (error.empty()) return;
    print("A mail could not be sent through the mail server: " + error);
    throw Refused{"The mail could not be sent."};
  }
  auto file = documents / ("outbox/" + std::to_string(std::time(nullptr)) + "-" + randomText(6) + ".eml");
  if (!writeFile(file, letter)) throw Refused{"The mail could not be saved."};
  print("No mail server is set in mail.json, so a mail has been saved as " +
        fullPath(file).value_or(file.name));
}

}  // namespace cloud
