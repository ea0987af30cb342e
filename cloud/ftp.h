// The FTP server, to which editors publish books. It has one account, whose password every tablet has. To let
// in only editors, the server also asks for the user's session token. Transfers are binary and passive, and
// paths start at the root of the web server.
#pragma once

#include <openssl/ssl.h>

#include "cloud/accounts.h"
#include "cloud/config.h"

namespace cloud {

class FtpServer {
 public:
  // The number of ports for data. They directly follow the control port, so the administrator of a firewall
  // knows which ports to open.
  static constexpr int dataPorts = 20;
  FtpServer(Accounts& accounts, const Config& config);

  // Runs in the background. Returns false if the port can't be opened.
  bool listen(const std::string& address, int port);

 private:
  friend class FtpSession;
  Accounts& accounts_;
  std::string user_, password_;
  int port_ = 0;
  SSL_CTX* tls_;
  PasswordThrottle throttle_;
};

}  // namespace cloud
