#include "engine/net/ftp.h"

#include <unistd.h>

#include <algorithm>

#include "engine/base/events.h"
#include "engine/data/settings.h"
#include "engine/files/disk.h"
#include "engine/net/curl.h"
#include "engine/net/http.h"
#include "engine/net/services.h"

namespace engine {
namespace {

Curl connectTo(const FtpServer& server, std::string_view path = "") {
  Curl curl = newTransfer("ftp");
  auto set = [&](auto option, auto value) { curl_easy_setopt(curl.get(), option, value); };
  while (path.starts_with('/')) path.remove_prefix(1);
  std::string url = "ftp://" + server.host + "/";
  if (!path.empty()) url += "%2F" + percentEncoded(path, "/");  // from the root, wherever the log-in leads
  set(CURLOPT_URL, url.c_str());
  set(CURLOPT_PORT, long(server.port));
  if (!server.user.empty()) {
    set(CURLOPT_USERNAME, server.user.c_str());
    set(CURLOPT_PASSWORD, server.password.c_str());
  }
  if (!server.account.empty()) set(CURLOPT_FTP_ACCOUNT, server.account.c_str());
  // Whoever answers for our own services without TLS isn't ours, and doesn't get the password.
  set(CURLOPT_USE_SSL, long(setting("trustedCertificate").empty() ? CURLUSESSL_TRY : CURLUSESSL_ALL));
  set(CURLOPT_FTP_FILEMETHOD, long(CURLFTPMETHOD_NOCWD));
  constexpr long patience = 10;  // seconds: the app stands still meanwhile
  // Some fifteen answers come before the data's line stands. A server that gives none is called for 7 s.
  set(CURLOPT_CONNECTTIMEOUT, 3 * patience);
  static constexpr int callsAgain = 2;
  set(CURLOPT_SOCKOPTDATA, &callsAgain);
  set(CURLOPT_SERVER_RESPONSE_TIMEOUT, patience);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, patience);
  return curl;
}

FtpError perform(const Curl& curl) {
  Blocking blocking;
  CURLcode code = curl_easy_perform(curl.get());
  if (mayGoByIPv6(curl, code) || (code == CURLE_COULDNT_CONNECT && findServicesAgain()))
    code = curl_easy_perform(curl.get());
  if (code == CURLE_OK) return {};
  return errorText(code);
}

FtpError send(const FtpServer& server, const Path& file, std::string_view remotePath, bool appends) {
  int handle = openToSend(file);
  if (handle < 0) return fileNotRead;
  Curl curl = connectTo(server, remotePath);
  curl_easy_setopt(curl.get(), CURLOPT_UPLOAD, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_APPEND, long(appends));
  curl_easy_setopt(curl.get(), CURLOPT_READDATA, &handle);
  curl_easy_setopt(
      curl.get(), CURLOPT_READFUNCTION, +[](char* buffer, std::size_t one, std::size_t size, int* handle) {
        auto got = read(*handle, buffer, one * size);
        return got < 0 ? std::size_t(CURL_READFUNC_ABORT) : std::size_t(got);
      });
  auto error = perform(curl);
  close(handle);
  return error;
}

FtpError command(const FtpServer& server, const std::string& name, std::string_view remotePath) {
  // A line end inside of the name would start another command.
  if (std::any_of(remotePath.begin(), remotePath.end(), [](unsigned char c) { return c < ' ' || c == 127; }))
    return "The folder's name isn't valid.";
  while (remotePath.starts_with('/')) remotePath.remove_prefix(1);
  Curl curl = connectTo(server);
  curl_slist* commands = curl_slist_append(nullptr, (name + " /" + std::string(remotePath)).c_str());
  curl_easy_setopt(curl.get(), CURLOPT_NOBODY, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_QUOTE, commands);
  auto error = perform(curl);
  curl_slist_free_all(commands);
  return error;
}

}  // namespace

FtpError ftpStore(const FtpServer& server, const Path& file, std::string_view remotePath) {
  return send(server, file, remotePath, false);
}

FtpError ftpAppend(const FtpServer& server, const Path& file, std::string_view remotePath) {
  return send(server, file, remotePath, true);
}

FtpError ftpFetch(const FtpServer& server, std::string_view remotePath, const Path& file) {
  auto place = disk::toChange(file);
  if (!place) return nameRefused;
  disk::NewFile fetched(disk::besidePlace(file.base));
  Curl curl = connectTo(server, remotePath);
  curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &fetched);
  curl_easy_setopt(
      curl.get(), CURLOPT_WRITEFUNCTION,
      +[](char* piece, std::size_t, std::size_t size, disk::NewFile* file) {
        return file->write({piece, size}) ? size : 0;
      });
  auto error = perform(curl);
  if (!error && (!disk::makeFolders(disk::parent(*place)) || !fetched.moveTo(*place))) {
    disk::failed("write " + disk::nameOf(file));
    return fileNotWritten;
  }
  return error;
}

FtpError ftpMakeFolder(const FtpServer& server, std::string_view remotePath) {
  return command(server, "MKD", remotePath);
}

FtpError ftpRemoveFolder(const FtpServer& server, std::string_view remotePath) {
  return command(server, "RMD", remotePath);
}

}  // namespace engine
