// A connection as all services here need it: plain, or turned to TLS. Nobody can hold one by sending next to
// nothing, and no caller can take the room of the others.
#pragma once

#include <openssl/ssl.h>

#include <atomic>
#include <functional>

#include "engine/base/base.h"

namespace cloud {

using engine::Ms;

class Line {
 public:
  Line(int socket, std::string from);  // `from`: the caller's address
  ~Line();
  Line(const Line&) = delete;
  Line& operator=(const Line&) = delete;

  // Ends an earlier line where there is no room: one that has said nothing yet, else the slowest; of this
  // caller if he has too many himself.
  void takeRoom();

  // `session`: only lines with the same one can take up each other's TLS sessions.
  // `again`: whether the caller gets what takes this one up later. Who only sends and closes never reads it,
  // and then the system drops the end of what he has sent.
  bool secure(SSL_CTX& context, std::string_view session = "any", bool again = true);
  bool goesOn() const { return tls_ && SSL_session_reused(tls_); }  // it took up a session

  // The line breaks when this time is over, whatever comes until then. It starts with 10 s.
  void expect(Ms time);
  // The caller has said what he wants: from now on the line lives as long as something passes.
  void isWanted();

  int read(char* into, int size);  // 0: the other side has ended properly. -1: the line broke.
  std::string readUntil(std::string_view end, std::size_t most);  // without that end when none came
  bool write(std::string_view bytes);
  // An answer of this size waits in memory until the other side has read all of it. Where that is too much,
  // of this caller or of all together, the earlier line ends that would take longest for its whole answer.
  // What is left of it doesn't count, or whoever leaves the last bytes of many would end the lines of others.
  void keeps(std::size_t answer);
  void linger();  // lets the other side read the answer before the line ends on what it is still sending

  bool isThere() const;  // false: the other side has gone, or had to make room

  const std::string from;
  int socket() const { return socket_; }
  bool isSecure() const { return tls_; }

 private:
  double pace() const;   // bytes a second
  double needs() const;  // seconds for its whole answer, as fast as that has moved until now
  void leave();
  bool wait(short events);
  int pass(short events, const std::function<int()>& step);

  const int socket_;
  SSL* tls_ = nullptr;
  std::string heard_;  // and not yet read
  const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  std::chrono::steady_clock::time_point end_;
  std::atomic<std::uint64_t> passed_ = 0;
  std::atomic<bool> isWanted_ = false, isLeaving_ = false;
  std::uint64_t kept_ = 0;  // the answer's size
  std::chrono::steady_clock::time_point keptSince_;
  bool isWhole_ = true;
};

int listenOn(const std::string& address, int port);  // a socket, or -1
std::string addressOf(int socket, bool ofTheOtherSide);

// Serves each caller on a thread of his own, until the socket is shut down.
void welcome(int listener, std::function<void(Line&)> serve);

}  // namespace cloud
