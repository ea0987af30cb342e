// One FTP operation a call: log in, do it, log out. Binary, passive, paths count from the server's root; with
// TLS: our own services have to offer it, others may. All block.
#pragma once

#include "engine/files/files.h"

namespace engine {

struct FtpServer {
  std::string host;
  int port = 21;
  std::string user, password;
  std::string account{};  // for a server that asks for it after the password
};

// The error text, or nothing when it was done.
using FtpError = std::optional<std::string>;

FtpError ftpStore(const FtpServer&, const Path& file, std::string_view remotePath);
FtpError ftpAppend(const FtpServer&, const Path& file, std::string_view remotePath);
FtpError ftpFetch(const FtpServer&, std::string_view remotePath, const Path& file);
FtpError ftpMakeFolder(const FtpServer&, std::string_view remotePath);
FtpError ftpRemoveFolder(const FtpServer&, std::string_view remotePath);

}  // namespace engine
