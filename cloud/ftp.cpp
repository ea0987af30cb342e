#include "cloud/ftp.h"

#include <netinet/in.h>
#include <openssl/crypto.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "cloud/answers.h"
#include "cloud/faults.h"
#include "cloud/incoming.h"
#include "cloud/web.h"
#include "engine/data/cipher.h"

namespace cloud {

using namespace engine;

namespace {

const std::string onlyForEditors = "530 Only for editors who are signed in";

// "web/VYP/anna", where an author's books lie.
bool isAuthorsFolder(const std::string& name) {
  return name.starts_with("web/VYP/") && std::ranges::count(name, '/') == 2;
}

// Nothing else that the web server shows is the editors' to change.
bool isOfABook(const std::string& name) {
  const auto folder = name.substr(0, name.rfind('/'));
  return (isAuthorsFolder(folder) && name.ends_with("-bk.zip")) ||
         (folder == "web/VYP/tallowin/icons/kmt" && name.ends_with("-ic.jpg"));
}

}  // namespace

class FtpSession {
 public:
  FtpSession(FtpServer& server, Line& control) : server_(server), control_(control) {}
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
  void say(const std::string& text) {
    if (isIn_) control_.expect(60s);
    goesOn_ = control_.write(text + "\r\n") && goesOn_;
  }

  bool hear(std::string& line) {
    line = control_.readUntil("\n", 8192);
    if (!line.ends_with('\n')) return false;
    line.resize(line.size() - (line.ends_with("\r\n") ? 2 : 1));
    return true;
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
    if (answerAnybody(command, argument)) return;
    isIn_ = isIn_ && isEditor();
    if (isIn_)
      answerUser(command, argument);
    else
      say("530 Please log in first");
  }

  // What leads to the log-in, and may also follow it. False when it is none of this.
  bool answerAnybody(const std::string& command, const std::string& argument) {
    if (command == "QUIT") {
      say("221 Goodbye");
      goesOn_ = false;
    } else if (command == "AUTH" && argument != "TLS" && argument != "SSL") {
      say("504 Only TLS");
    } else if (command == "AUTH" && control_.isSecure()) {
      say("503 We have it already");
    } else if (command == "AUTH") {
      say("234 Go on");
      goesOn_ = control_.secure(*server_.tls_, session_);
    } else if (command == "FEAT") {
      say("211-These:\r\n AUTH TLS\r\n PBSZ\r\n PROT\r\n EPSV\r\n SIZE\r\n UTF8\r\n211 End");
    } else if (command == "PBSZ" || command == "NOOP" || command == "OPTS") {
      say("200 Good");
    } else if (command == "PROT") {
      private_ = argument == "P" && control_.isSecure();
      say("200 Good");
    } else if (command == "USER") {
      user_ = argument;
      say("331 And the password?");
    } else if (command == "PASS") {
      logIn(argument);
    } else if (command == "ACCT") {
      letIn(argument);
    } else {
      return false;
    }
    return true;
  }

  void answerUser(const std::string& command, const std::string& argument) {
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
      bool made = isAuthorsFolder(folder.name) && !fileInfo(folder) && makeFolder(folder);
      return say(made ? "257 \"" + argument + "\" is there" : "550 This folder can't be made");
    }
    if (command == "RMD") {
      auto folder = place(argument);
      bool removed = isAuthorsFolder(folder.name) && removeFolder(folder);
      return say(removed ? "250 It is gone" : "550 This folder can't be removed");
    }
    if (command == "STOR" || command == "APPE") return take(place(argument), command == "APPE");
    if (command == "RETR") return give(place(argument));
    say("502 This server does not do that");
  }

  void logIn(const std::string& password) {
    if (!control_.isSecure()) return say("530 Only with TLS");  // this password publishes books
    auto& right = server_.password_;
    const Caller caller{.from = control_.from, .isThere = [this] { return control_.isThere(); }};
    isKnown_ = server_.patience_.check(server_.user_, caller, [&] {
      return user_ == server_.user_ && password.size() == right.size() &&
             CRYPTO_memcmp(password.data(), right.data(), right.size()) == 0;
    });
    say(isKnown_ ? "332 And the session token?" : "530 Wrong user or password");
  }

  // Every tablet has the password. A line may last for hours, and whoever has it may be no editor by then.
  bool isEditor() const { return isKnown_ && server_.accounts_.whoHas(token_, control_.from).edits(); }

  void letIn(const std::string& token) {
    token_ = token;
    isIn_ = isEditor();
    if (isIn_) control_.isWanted();
    say(isIn_ ? "230 Welcome" : onlyForEditors);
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
    if (passive_ < 0) return say("425 No port is free");
    sockaddr_in here{};
    socklen_t size = sizeof here;
    getsockname(passive_, reinterpret_cast<sockaddr*>(&here), &size);
    int port = ntohs(here.sin_port);
    if (isExtended) return say("229 Entering extended passive mode (|||" + std::to_string(port) + "|)");
    std::ranges::replace(address, '.', ',');
    say("227 Entering passive mode (" + address + "," + std::to_string(port / 256) + "," +
        std::to_string(port % 256) + ")");
  }

  // The line for the data; nothing when it doesn't come. Others may find the port first: they are sent away.
  std::unique_ptr<Line> connectData() {
    std::unique_ptr<Line> data;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (passive_ >= 0 && !data) {
      auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
      pollfd wait{passive_, POLLIN, 0};
      if (left.count() <= 0 || poll(&wait, 1, int(left.count())) != 1) break;
      int socket = accept4(passive_, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
      if (socket < 0) continue;
      data = std::make_unique<Line>(socket, addressOf(socket, true));
      if (!isCallers(*data)) data.reset();
    }
    closePassive();
    if (data) data->isWanted();
    return data;
  }

  // From the same machine as the commands and, with TLS, by the one who has their session.
  bool isCallers(Line& data) {
    if (data.from != control_.from) return false;
    data.expect(2s);
    return !private_ || (data.secure(*server_.tls_, session_, false) && data.goesOn());
  }

  void take(const Path& file, bool isMore) {
    if (!isOfABook(file.name)) return say("553 Only a book's package and its icon have a place here");
    if (folderExists(file) || !folderExists(file.base / file.name.substr(0, file.name.rfind('/'))))
      throw HttpError{404};
    Incoming incoming;
    if (isMore && fileExists(file) &&
        !eachPiece(onDisk(file).value(), [&](std::string_view piece) { return incoming.write(piece); }))
      return say("452 The disk is full");
    say("150 Send it");
    int size = -1;
    bool written = true;
    if (auto data = connectData())
      for (char piece[1 << 16]; (size = data->read(piece, sizeof piece)) > 0;)
        written = written && incoming.take({piece, std::size_t(size)});
    // The end of the data looks the same when the app was killed, but then its commands have ended, too.
    pollfd commands{control_.socket(), POLLRDHUP, 0};
    if (size < 0 || cut_ || poll(&commands, 1, 20) != 0) return say("426 The line broke");
    if (!isEditor()) return say(onlyForEditors);
    say(written && incoming.moveTo(file) ? "226 It is there" : "452 The disk is full");
  }

  void give(const Path& file) {
    auto info = fileInfo(file);
    if (!info || info->isFolder) throw HttpError{404};
    say("150 Here it comes");
    auto data = connectData();
    auto left = cut_ ? info->size / 2 : info->size;
    bool sent = data && eachPiece(onDisk(file).value(), [&](std::string_view piece) {
                  piece = piece.substr(0, left);
                  left -= piece.size();
                  return data->write(piece);
                });
    say(sent && !cut_ ? "226 That was it" : "426 The line broke");
  }

  FtpServer& server_;
  Line& control_;
  const std::string session_ = randomText(32);
  std::string user_, token_, folder_;
  int passive_ = -1;
  bool isKnown_ = false, isIn_ = false, private_ = false, cut_ = false, goesOn_ = true;
};

FtpServer::FtpServer(Accounts& accounts, const Place& place)
    : accounts_(accounts),
      user_(place["ftpUser"]),
      password_(place["ftpPassword"]),
      tls_(secureWith(place)) {}

bool FtpServer::listen(const std::string& address, int port) {
  int listener = listenOn(address, port);
  if (listener < 0) return false;
  port_ = port;
  welcome(listener, [this](Line& line) { FtpSession(*this, line).run(); });
  return true;
}

}  // namespace cloud
