// The FTP server: one account, open to editors who are signed in, binary and passive, paths from the root of
// what the web server shows.
#pragma once

#include <openssl/ssl.h>

#include "cloud/accounts.h"
#include "cloud/place.h"

namespace cloud {

class FtpServer {
 public:
  static constexpr int dataPorts = 20;  // right behind its own, so that a firewall can let them through
  FtpServer(Accounts& accounts, const Place& place);

  bool listen(const std::string& address, int port);  // begins beside; false when the port is taken

 private:
  friend class FtpSession;
  Accounts& accounts_;
  std::string user_, password_;
  int port_ = 0;
  SSL_CTX* tls_;
  Patience patience_;
};

}  // namespace cloud
