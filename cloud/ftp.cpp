#include "cloud/ftp.h"

#include <netinet/in.h>
#include <openssl/crypto.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "cloud/errors.h"
#include "cloud/faults.h"
#include "cloud/incoming.h"
#include "cloud/web.h"
#include "engine/data/cipher.h"

namespace cloud {

using namespace engine;

namespace {

const std::string onlyForEditors = "530 Only for editors who are signed in";

// True for the folder of an author's books, such as "web/VYP/anna".
bool isAuthorsFolder(const std::string& name) {
  return name.starts_with("web/VYP/") && std::ranges::count(name, '/') == 2;
}

// True for the two files of a book, the only ones that editors may upload.
bool isBookFile(const std::string& name) {
  const auto folder = name.substr(0, name.rfind('/'));
  return (isAuthorsFolder(folder) && name.ends_with("-bk.zip")) ||
         (folder == "web/VYP/tallowin/icons/kmt" && name.ends_with("-ic.jpg"));
}

}  // namespace

class FtpSession {
 public:
  FtpSession(FtpServer& server, Connection& control) : server_(server), control_(control) {}
  ~FtpSession() { closePassive(); }

  void run() {
    reply("220 Storymint");
    for (std::string line; isOpen_ && readLine(line);) {
      auto blank = line.find(' ');
      auto command = line.substr(0, blank),
           argument = blank == std::string::npos ? "" : line.substr(blank + 1);
      for (char& c : command) c = char(std::toupper(c));
      try {
        answer(command, argument);
      } catch (const HttpError&) {
        reply("550 No such file or folder");
      } catch (const Refused& refused) {
        reply("530 " + refused.text);
      }
    }
  }

 private:
  void reply(const std::string& text) {
    if (isLoggedIn_) control_.setTimeout(60s);
    isOpen_ = control_.write(text + "\r\n") && isOpen_;
  }

  bool readLine(std::string& line) {
    line = control_.readUntil("\n", 8192);
    if (!line.ends_with('\n')) return false;
    line.resize(line.size() - (line.ends_with("\r\n") ? 2 : 1));
    return true;
  }

  // Resolves a path relative to the current folder, which is the root until a CWD.
  Path resolve(const std::string& path) const {
    return webPath(path.starts_with('/') ? path : folder_ + "/" + path);
  }

  void answer(const std::string& command, const std::string& argument) {
    auto how = faults::failureFor("ftp", command + " " + argument);
    if (how == "silent") faults::keepSilent();
    if (how == "silent" || how == "refused") {
      isOpen_ = false;
      return;
    }
    if (how == "cut")
      isCut_ = true;
    else if (!how.empty())
      return reply(how == "garbage" ? "\x1f%&/ what?" : how + " This fails for a test");
    if (answerBeforeLogIn(command, argument)) return;
    isLoggedIn_ = isLoggedIn_ && isEditor();
    if (isLoggedIn_)
      answerLoggedIn(command, argument);
    else
      reply("530 Please log in first");
  }

  // Handles the commands that are allowed without a log-in. Returns false for all others.
  bool answerBeforeLogIn(const std::string& command, const std::string& argument) {
    if (command == "QUIT") {
      reply("221 Goodbye");
      isOpen_ = false;
    } else if (command == "AUTH" && argument != "TLS" && argument != "SSL") {
      reply("504 Only TLS is supported");
    } else if (command == "AUTH" && control_.isSecure()) {
      reply("503 TLS is already active");
    } else if (command == "AUTH") {
      reply("234 Ready for TLS");
      isOpen_ = control_.startTls(*server_.tls_, session_);
    } else if (command == "FEAT") {
      reply("211-Features:\r\n AUTH TLS\r\n PBSZ\r\n PROT\r\n EPSV\r\n SIZE\r\n UTF8\r\n211 End");
    } else if (command == "PBSZ" || command == "NOOP" || command == "OPTS") {
      reply("200 OK");
    } else if (command == "PROT") {
      isPrivate_ = argument == "P" && control_.isSecure();
      reply("200 OK");
    } else if (command == "USER") {
      user_ = argument;
      reply("331 Password required");
    } else if (command == "PASS") {
      logIn(argument);
    } else if (command == "ACCT") {
      checkToken(argument);
    } else {
      return false;
    }
    return true;
  }

  void answerLoggedIn(const std::string& command, const std::string& argument) {
    if (command == "TYPE" || command == "MODE" || command == "STRU") return reply("200 OK");
    if (command == "SYST") return reply("215 UNIX Type: L8");
    if (command == "PWD") return reply("257 \"" + (folder_.empty() ? "/" : folder_) + "\"");
    if (command == "PASV" || command == "EPSV") return openPassive(command == "EPSV");
    if (command == "CWD") {
      auto folder = resolve(argument);
      if (!folderExists(folder)) throw HttpError{404};
      folder_ = folder.name.substr(3);
      return reply("250 OK");
    }
    if (command == "SIZE") {
      auto info = fileInfo(resolve(argument));
      if (!info || info->isFolder) throw HttpError{404};
      return reply("213 " + std::to_string(info->size));
    }
    if (command == "MKD") {
      auto folder = resolve(argument);
      bool created = isAuthorsFolder(folder.name) && !fileInfo(folder) && makeFolder(folder);
      return reply(created ? "257 \"" + argument + "\" created" : "550 This folder can't be created");
    }
    if (command == "RMD") {
      auto folder = resolve(argument);
      bool removed = isAuthorsFolder(folder.name) && removeFolder(folder);
      return reply(removed ? "250 Folder removed" : "550 This folder can't be removed");
    }
    if (command == "STOR" || command == "APPE") return receive(resolve(argument), command == "APPE");
    if (command == "RETR") return deliver(resolve(argument));
    reply("502 Command not implemented");
  }

  void logIn(const std::string& password) {
    // Without TLS, others on the network could read the session token, which the client sends next.
    if (!control_.isSecure()) return reply("530 TLS required");
    auto& expected = server_.password_;
    const Caller caller{.from = control_.from, .isConnected = [this] { return control_.isConnected(); }};
    hasPassword_ = server_.throttle_.check(server_.user_, caller, [&] {
      return user_ == server_.user_ && password.size() == expected.size() &&
             CRYPTO_memcmp(password.data(), expected.data(), expected.size()) == 0;
    });
    reply(hasPassword_ ? "332 Session token required" : "530 Wrong user or password");
  }

  // The password alone isn't enough, because every tablet has it. The session token shows who the user is.
  // The token is checked again before each command that needs a log-in: the user may lose the role of an
  // editor while connected.
  bool isEditor() const {
    return hasPassword_ && server_.accounts_.authenticate(token_, control_.from).edits();
  }

  void checkToken(const std::string& token) {
    token_ = token;
    isLoggedIn_ = isEditor();
    if (isLoggedIn_) control_.markActive();
    reply(isLoggedIn_ ? "230 Welcome" : onlyForEditors);
  }

  void closePassive() {
    if (passive_ >= 0) close(std::exchange(passive_, -1));
  }

  void openPassive(bool isExtended) {
    closePassive();
    auto address = addressOf(control_.socket(), false);
    for (int port = 1; port <= FtpServer::dataPorts && passive_ < 0; ++port)
      passive_ = listenOn(address, server_.port_ + port);
    if (passive_ < 0) passive_ = listenOn(address, 0);
    if (passive_ < 0) return reply("425 No port is free");
    sockaddr_in here{};
    socklen_t size = sizeof here;
    getsockname(passive_, reinterpret_cast<sockaddr*>(&here), &size);
    int port = ntohs(here.sin_port);
    if (isExtended) return reply("229 Entering extended passive mode (|||" + std::to_string(port) + "|)");
    std::ranges::replace(address, '.', ',');
    reply("227 Entering passive mode (" + address + "," + std::to_string(port / 256) + "," +
          std::to_string(port % 256) + ")");
  }

  // Waits for the data connection. Returns nothing if it doesn't arrive. Other clients may find the port
  // first; they are disconnected.
  std::unique_ptr<Connection> connectData() {
    std::unique_ptr<Connection> data;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (passive_ >= 0 && !data) {
      auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
      pollfd wait{passive_, POLLIN, 0};
      if (left.count() <= 0 || poll(&wait, 1, int(left.count())) != 1) break;
      int socket = accept4(passive_, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
      if (socket < 0) continue;
      data = std::make_unique<Connection>(socket, addressOf(socket, true));
      if (!isFromClient(*data)) data.reset();
    }
    closePassive();
    if (data) data->markActive();
    return data;
  }

  // Returns whether the same client has opened this data connection: it comes from the same address and, with
  // TLS, resumes the session of the control connection.
  bool isFromClient(Connection& data) {
    if (data.from != control_.from) return false;
    data.setTimeout(2s);
    return !isPrivate_ || (data.startTls(*server_.tls_, session_, false) && data.isResumed());
  }

  void receive(const Path& file, bool isAppending) {
    if (!isBookFile(file.name)) return reply("553 Only the package and the icon of a book can be uploaded");
    if (folderExists(file) || !folderExists(file.base / file.name.substr(0, file.name.rfind('/'))))
      throw HttpError{404};
    IncomingFile incoming;
    if (isAppending && fileExists(file) &&
        !eachPiece(fullPath(file).value(), [&](std::string_view piece) { return incoming.write(piece); }))
      return reply("452 The disk is full");
    reply("150 Ready to receive the file");
    int size = -1;
    bool written = true;
    if (auto data = connectData())
      for (char piece[1 << 16]; (size = data->read(piece, sizeof piece)) > 0;)
        written = written && incoming.writeUpload({piece, std::size_t(size)});
    // The data connection ends in the same way after a complete file and when the app is killed. But a killed
    // app has closed the control connection, too.
    pollfd commands{control_.socket(), POLLRDHUP, 0};
    if (size < 0 || isCut_ || poll(&commands, 1, 20) != 0) return reply("426 Connection lost");
    if (!isEditor()) return reply(onlyForEditors);
    reply(written && incoming.moveTo(file) ? "226 File received" : "452 The disk is full");
  }

  void deliver(const Path& file) {
    auto info = fileInfo(file);
    if (!info || info->isFolder) throw HttpError{404};
    reply("150 Sending the file");
    auto data = connectData();
    auto left = isCut_ ? info->size / 2 : info->size;
    bool sent = data && eachPiece(fullPath(file).value(), [&](std::string_view piece) {
                  piece = piece.substr(0, left);
                  left -= piece.size();
                  return data->write(piece);
                });
    reply(sent && !isCut_ ? "226 File sent" : "426 Connection lost");
  }

  FtpServer& server_;
  Connection& control_;
  const std::string session_ = randomText(32);
  std::string user_, token_, folder_;
  int passive_ = -1;
  bool hasPassword_ = false, isLoggedIn_ = false, isPrivate_ = false, isCut_ = false, isOpen_ = true;
};

FtpServer::FtpServer(Accounts& accounts, const Config& config)
    : accounts_(accounts),
      user_(config["ftpUser"]),
      password_(config["ftpPassword"]),
      tls_(makeTlsContext(config)) {}

bool FtpServer::listen(const std::string& address, int port) {
  int listener = listenOn(address, port);
  if (listener < 0) return false;
  port_ = port;
  acceptConnections(listener, [this](Connection& connection) { FtpSession(*this, connection).run(); });
  return true;
}

}  // namespace cloud
