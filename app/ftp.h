// The FTP account that the store's web server serves from.
#pragma once

#include "app/fields.h"

namespace app {

// Every operation logs in, does its work and logs out again; the app waits meanwhile. Remote paths count from
// the server's root. The result is the error text, or nothing when it was done.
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
