#include "cloud/ftp.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/crypto.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "cloud/answers.h"
#include "cloud/faults.h"
#include "cloud/incoming.h"
#include "cloud/web.h"

namespace cloud {

using namespace engine;

namespace {

// A connection that may turn to TLS.
class Line {
 public:
  explicit Line(int socket = -1) : socket_(socket) {
    timeval limit{60, 0};
    setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    setsockopt(socket_, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    int on = 1;
    setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  }
  ~Line() {
    if (tls_ && whole_) SSL_shutdown(tls_);
    SSL_free(tls_);
    if (socket_ >= 0) close(socket_);
  }
  Line(const Line&) = delete;
  Line& operator=(const Line&) = delete;

  bool secure(SSL_CTX* context) {
    tls_ = SSL_new(context);
    SSL_set_fd(tls_, socket_);
    return whole_ = SSL_accept(tls_) == 1;
  }

  // 0: the other side has ended properly. -1: the line broke.
  int read(char* into, int size) {
    if (!tls_) return int(recv(socket_, into, std::size_t(size), 0));
    int got = SSL_read(tls_, into, size);
    if (got > 0) return got;
    whole_ = SSL_get_error(tls_, got) == SSL_ERROR_ZERO_RETURN;
    return whole_ ? 0 : -1;
  }

  bool write(std::string_view bytes) {
    while (!bytes.empty()) {
      auto sent = tls_ ? SSL_write(tls_, bytes.data(), int(std::min<std::size_t>(bytes.size(), 1 << 20)))
                       : int(send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL));
      if (sent <= 0) return whole_ = false;
      bytes.remove_prefix(std::size_t(sent));
    }
    return true;
  }

  bool isSecure() const { return tls_; }
  bool isThere() const { return socket_ >= 0; }
  int socket() const { return socket_; }

 private:
  int socket_;
  SSL* tls_ = nullptr;
  bool whole_ = false;
};

int listenOn(const std::string& address, int port) {
  int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
  setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in at{
      .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {}, .sin_zero = {}};
  inet_pton(AF_INET, address.c_str(), &at.sin_addr);
  if (bind(listener, reinterpret_cast<sockaddr*>(&at), sizeof at) == 0 && ::listen(listener, 64) == 0)
    return listener;
  close(listener);
  return -1;
}

sockaddr_in ownAddress(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return address;
}

}  // namespace

class FtpSession {
 public:
  FtpSession(FtpServer& server, int socket) : server_(server), control_(socket) {}
  ~FtpSession() { closePassive(); }

  void run() {
    say("220 Storymint");
    for (std::string line; goesOn_ && hear(line);) {
      auto blank = line.find(' ');
      auto command = line.substr(0, blank),
           argument = blank == std::string::npos ? "" : line.substr(blank + 1);
      for (char& c : command) c = char(std::toupper(c));
      try {
        answer(command, argument);
      } catch (const HttpError&) {
        say("550 There is no such place");
      } catch (const Refused& refused) {
        say("530 " + refused.text);
      }
    }
  }

 private:
  void say(const std::string& text) { goesOn_ = control_.write(text + "\r\n") && goesOn_; }

  bool hear(std::string& line) {
    for (;;) {
      if (auto end = heard_.find('\n'); end != std::string::npos) {
        line = heard_.substr(0, end);
        heard_.erase(0, end + 1);
        if (line.ends_with('\r')) line.pop_back();
        return true;
      }
      char piece[1024];
      int size = heard_.size() < 8192 ? control_.read(piece, sizeof piece) : -1;
      if (size <= 0) return false;
      heard_.append(piece, std::size_t(size));
    }
  }

  // Paths count from the folder that CWD named, which is the root at first.
  Path place(const std::string& path) const {
    return webPath(path.starts_with('/') ? path : folder_ + "/" + path);
  }

  void answer(const std::string& command, const std::string& argument) {
    auto how = faults::next("ftp", command + " " + argument);
    if (how == "silent") faults::keepSilent();
    if (how == "silent" || how == "refused") goesOn_ = false;
    if (how == "cut")
      cut_ = true;
    else if (!how.empty())
      return say(how == "garbage" ? "\x1f%&/ what?" : how + " This fails for a test");

    if (command == "QUIT") return say("221 Goodbye"), void(goesOn_ = false);
    if (command == "AUTH") {
      if (argument != "TLS" && argument != "SSL") return say("504 Only TLS");
      say("234 Go on");
      heard_.clear();  // nothing that was said in the clear counts as said in private
      return void(goesOn_ = control_.secure(server_.tls_));
    }
    if (command == "FEAT")
      return say("211-These:\r\n AUTH TLS\r\n PBSZ\r\n PROT\r\n EPSV\r\n SIZE\r\n UTF8\r\n211 End");
    if (command == "PBSZ" || command == "NOOP" || command == "OPTS") return say("200 Good");
    if (command == "PROT") return say("200 Good"), void(private_ = argument == "P" && control_.isSecure());
    if (command == "USER") return say("331 And the password?"), void(user_ = argument);
    if (command == "PASS") return logIn(argument);
    if (!isIn_) return say("530 Please log in first");

    if (command == "TYPE" || command == "MODE" || command == "STRU") return say("200 Good");
    if (command == "SYST") return say("215 UNIX Type: L8");
    if (command == "PWD") return say("257 \"" + (folder_.empty() ? "/" : folder_) + "\"");
    if (command == "PASV" || command == "EPSV") return openPassive(command == "EPSV");
    if (command == "CWD") {
      auto folder = place(argument);
      if (!folderExists(folder)) throw HttpError{404};
      folder_ = folder.name.substr(3);
      return say("250 Good");
    }
    if (command == "SIZE") {
      auto info = fileInfo(place(argument));
      if (!info || info->isFolder) throw HttpError{404};
      return say("213 " + std::to_string(info->size));
    }
    if (command == "MKD") {
      auto folder = place(argument);
      bool made = !fileInfo(folder) && makeFolder(folder);
      return say(made ? "257 \"" + argument + "\" is there" : "550 This folder can't be made");
    }
    if (command == "RMD")
      return say(removeFolder(place(argument)) ? "250 It is gone" : "550 This folder can't be removed");
    if (command == "STOR" || command == "APPE") return take(place(argument), command == "APPE");
    if (command == "RETR") return give(place(argument));
    say("502 This server does not do that");
  }

  void logIn(const std::string& password) {
    auto& right = server_.password_;
    isIn_ = server_.patience_.check(server_.user_, [&] {
      return user_ == server_.user_ && password.size() == right.size() &&
             CRYPTO_memcmp(password.data(), right.data(), right.size()) == 0;
    });
    say(isIn_ ? "230 Welcome" : "530 Wrong user or password");
  }

  void closePassive() {
    if (passive_ >= 0) close(std::exchange(passive_, -1));
  }

  void openPassive(bool isExtended) {
    closePassive();
    char address[INET_ADDRSTRLEN];
    auto here = ownAddress(control_.socket());
    passive_ = listenOn(inet_ntop(AF_INET, &here.sin_addr, address, sizeof address), 0);
    if (passive_ < 0) return say("425 No port is free");
    int port = ntohs(ownAddress(passive_).sin_port);
    if (isExtended) return say("229 Entering extended passive mode (|||" + std::to_string(port) + "|)");
    std::string numbers = address;
    for (char& c : numbers)
      if (c == '.') c = ',';
    say("227 Entering passive mode (" + numbers + "," + std::to_string(port / 256) + "," +
        std::to_string(port % 256) + ")");
  }

  // The line for the data, from the same machine as the commands.
  int connectData() {
    pollfd wait{passive_, POLLIN, 0};
    int socket =
        passive_ >= 0 && poll(&wait, 1, 10'000) == 1 ? accept4(passive_, nullptr, nullptr, SOCK_CLOEXEC) : -1;
    closePassive();
    sockaddr_in from{}, app{};
    socklen_t size = sizeof from;
    getpeername(socket, reinterpret_cast<sockaddr*>(&from), &size);
    getpeername(control_.socket(), reinterpret_cast<sockaddr*>(&app), &size);
    if (socket >= 0 && from.sin_addr.s_addr != app.sin_addr.s_addr) close(std::exchange(socket, -1));
    return socket;
  }

  void take(const Path& file, bool isMore) {
    if (folderExists(file) || !folderExists(file.base / file.name.substr(0, file.name.rfind('/'))))
      throw HttpError{404};
    Incoming incoming;
    if (isMore && fileExists(file) && !incoming.write(readFile(file).value_or("")))
      return say("452 The disk is full");
    say("150 Send it");
    int size = -1;
    bool written = true;
    {
      Line data(connectData());
      if (data.isThere() && (!private_ || data.secure(server_.tls_)))
        for (char piece[1 << 16]; (size = data.read(piece, sizeof piece)) > 0;)
          written = written && incoming.write({piece, std::size_t(size)});
    }
    // The end of the data looks the same when the app was killed, but then its commands have ended, too.
    pollfd commands{control_.socket(), POLLRDHUP, 0};
    if (size < 0 || cut_ || poll(&commands, 1, 20) != 0) return say("426 The line broke");
    say(written && incoming.moveTo(file) ? "226 It is there" : "452 The disk is full");
  }

  void give(const Path& file) {
    auto bytes = fileExists(file) ? readFile(file) : std::nullopt;
    if (!bytes) throw HttpError{404};
    say("150 Here it comes");
    Line data(connectData());
    bool ready = data.isThere() && (!private_ || data.secure(server_.tls_));
    bool sent =
        ready && data.write(std::string_view(*bytes).substr(0, cut_ ? bytes->size() / 2 : bytes->size()));
    say(sent && !cut_ ? "226 That was it" : "426 The line broke");
  }

  FtpServer& server_;
  Line control_;
  std::string heard_, user_, folder_;
  int passive_ = -1;
  bool isIn_ = false, private_ = false, cut_ = false, goesOn_ = true;
};

FtpServer::FtpServer(const Place& place)
    : user_(place["ftpUser"]), password_(place["ftpPassword"]), tls_(SSL_CTX_new(TLS_server_method())) {
  useCertificate(*tls_, place);
}

bool FtpServer::listen(const std::string& address, int port) {
  int listener = listenOn(address, port);
  if (listener < 0) return false;
  std::thread([this, listener] {
    for (;;) {
      int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
      if (socket < 0) {
        std::this_thread::sleep_for(10ms);  // too many files are open
        continue;
      }
      try {
        std::thread([this, socket] { FtpSession(*this, socket).run(); }).detach();
      } catch (const std::system_error&) {
        close(socket);
      }
    }
  }).detach();
  return true;
}

}  // namespace cloud
