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
  if (!path.empty()) url += "%2F" + percentEncoded(path, "/");  // from the root, not from the login folder
  set(CURLOPT_URL, url.c_str());
  set(CURLOPT_PORT, long(server.port));
  if (!server.user.empty()) {
    set(CURLOPT_USERNAME, server.user.c_str());
    set(CURLOPT_PASSWORD, server.password.c_str());
  }
  if (!server.account.empty()) set(CURLOPT_FTP_ACCOUNT, server.account.c_str());
  // If `trustedCertificate` is set, the app talks to its own services, which always offer TLS. So a server
  // without TLS isn't one of them, and must not get the password.
  set(CURLOPT_USE_SSL, long(setting("trustedCertificate").empty() ? CURLUSESSL_TRY : CURLUSESSL_ALL));
  set(CURLOPT_FTP_FILEMETHOD, long(CURLFTPMETHOD_NOCWD));
  constexpr long timeout = 10;  // seconds; short, since the main thread is blocked
  // The data connection has to be open within this time. Until then the server has to send more than ten
  // replies. If the server can't be reached at all, the transfer fails after only 7 s, because `synRetries`
  // limits how often the system tries to connect.
  set(CURLOPT_CONNECTTIMEOUT, 3 * timeout);
  static constexpr int synRetries = 2;
  set(CURLOPT_SOCKOPTDATA, &synRetries);
  set(CURLOPT_SERVER_RESPONSE_TIMEOUT, timeout);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, timeout);
  return curl;
}

FtpError perform(const Curl& curl) {
  Blocking blocking;
  CURLcode code = curl_easy_perform(curl.get());
  if (prepareIPv6Retry(curl, code) || (code == CURLE_COULDNT_CONNECT && restartServices()))
    code = curl_easy_perform(curl.get());
  if (code == CURLE_OK) return {};
  return errorText(code);
}

FtpError send(const FtpServer& server, const Path& file, std::string_view remotePath, bool appends) {
  int handle = openForUpload(file);
  if (handle < 0) return fileNotRead;
  Curl curl = connectTo(server, remotePath);
  curl_easy_setopt(curl.get(), CURLOPT_UPLOAD, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_APPEND, long(appends));
  curl_easy_setopt(curl.get(), CURLOPT_READDATA, &handle);
  curl_easy_setopt(
      curl.get(), CURLOPT_READFUNCTION,
      +[](char* buffer, std::size_t itemSize, std::size_t items, int* handle) {
        auto got = read(*handle, buffer, itemSize * items);
        return got < 0 ? std::size_t(CURL_READFUNC_ABORT) : std::size_t(got);
      });
  auto error = perform(curl);
  close(handle);
  return error;
}

FtpError command(const FtpServer& server, const std::string& name, std::string_view remotePath) {
  // A line break in the name would start another FTP command.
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
  auto target = disk::writablePath(file);
  if (!target) return nameRefused;
  disk::NewFile fetched(disk::unfinishedPath(file.base));
  Curl curl = connectTo(server, remotePath);
  curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &fetched);
  curl_easy_setopt(
      curl.get(), CURLOPT_WRITEFUNCTION,
      +[](char* piece, std::size_t, std::size_t size, disk::NewFile* file) {
        return file->write({piece, size}) ? size : 0;
      });
  auto error = perform(curl);
  if (!error && (!disk::makeFolders(disk::parent(*target)) || !fetched.moveTo(*target))) {
    disk::logFailure("write " + disk::nameOf(file));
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
