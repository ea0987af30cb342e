// FTP operations. Each call logs in, runs one operation and logs out. All calls block. Transfers are binary
// and passive, and paths start at the server's root.
// If the setting "trustedCertificate" exists, TLS is required. Otherwise it is used if the server offers it.
#pragma once

#include "engine/files/files.h"

namespace engine {

struct FtpServer {
  std::string host;
  int port = 21;
  std::string user, password;
  std::string account{};  // for servers that ask for it after the password
};

// The error text, or nothing after a success.
using FtpError = std::optional<std::string>;

FtpError ftpStore(const FtpServer&, const Path& file, std::string_view remotePath);
FtpError ftpAppend(const FtpServer&, const Path& file, std::string_view remotePath);
FtpError ftpFetch(const FtpServer&, std::string_view remotePath, const Path& file);
FtpError ftpMakeFolder(const FtpServer&, std::string_view remotePath);
FtpError ftpRemoveFolder(const FtpServer&, std::string_view remotePath);

}  // namespace engine
