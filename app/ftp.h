// The FTP account of the store's web server.
#pragma once

#include "app/globals.h"

namespace app {

// Each operation logs in, does its work and logs out, and blocks the app meanwhile. Remote paths are relative
// to the server's root. Returns the error text, or nullopt on success.
class FtpConnection {
 public:
  explicit FtpConnection(FtpServer account) : account_(std::move(account)) {}
  FtpError upload(const Path& localFile, const std::string& remoteFile) const;
  FtpError append(const Path& localFile, const std::string& remoteFile) const;
  FtpError download(const std::string& remoteFile, const Path& localFile) const;
  FtpError mkdir(const std::string& remoteFolder) const;
  FtpError rmdir(const std::string& remoteFolder) const;

 private:
  FtpServer account_;
};

}  // namespace app
