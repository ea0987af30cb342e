// A client's connection, plain or with TLS. Timeouts close connections that transfer next to nothing, and
// limits keep one client from taking the connections of the others.
#pragma once

#include <openssl/ssl.h>

#include <atomic>
#include <functional>

#include "engine/base/base.h"

namespace cloud {

using engine::Ms;

class Connection {
 public:
  Connection(int socket, std::string from);  // `from`: the client's IP address
  ~Connection();
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  // Registers this connection. If there are too many connections, closes an earlier one: the oldest that has
  // sent no request yet, or else the slowest. If this client alone has too many, closes one of this client's.
  void enforceLimit();

  // Starts TLS. `session`: connections with the same text can resume each other's TLS sessions.
  // `withTickets`: whether the client gets tickets to resume this session. A client that only sends data
  // never reads them. If it closes the connection with unread tickets, the end of its data can get lost.
  bool startTls(SSL_CTX& context, std::string_view session = "any", bool withTickets = true);
  bool isResumed() const { return tls_ && SSL_session_reused(tls_); }  // whether it has resumed a TLS session

  // Sets the time until the connection times out, at first 10 s.
  void setTimeout(Ms time);
  // From now on, transferred data extends the timeout. Call this once the request is known.
  void markActive();

  // Returns the number of bytes, 0 if the client has closed the connection, or -1 after an error or timeout.
  int read(char* into, int size);
  // Reads up to and including `end`. If `end` doesn't arrive within `maxSize` bytes, returns what has
  // arrived.
  std::string readUntil(std::string_view end, std::size_t maxSize);
  bool write(std::string_view bytes);
  // Registers a response that stays in memory until the client has read all of it. If such responses take up
  // too much memory, closes other connections. It begins with those that would need the longest for their
  // whole response. There is a limit for all clients together, and a lower one for each client.
  void registerResponse(std::size_t size);
  // Discards further input for up to a second, so that a client that is still sending can read the response.
  void linger();

  bool isConnected() const;  // false: the client has disconnected, or had to make room for another

  const std::string from;
  int socket() const { return socket_; }
  bool isSecure() const { return tls_; }

 private:
  double speed() const;          // in bytes per second
  double estimatedTime() const;  // for the whole response at its current speed, in seconds
  void disconnect();
  bool wait(short events);
  int transfer(short events, const std::function<int()>& step);

  const int socket_;
  SSL* tls_ = nullptr;
  std::string buffer_;  // received, but not yet read
  const std::chrono::steady_clock::time_point openedAt_ = std::chrono::steady_clock::now();
  std::chrono::steady_clock::time_point deadline_;
  std::atomic<std::uint64_t> transferred_ = 0;
  std::atomic<bool> isActive_ = false, isClosing_ = false;
  std::uint64_t responseSize_ = 0;  // of the response that is kept in memory
  std::chrono::steady_clock::time_point responseStart_;
  bool isIntact_ = true;
};

int listenOn(const std::string& address, int port);  // returns a socket, or -1
std::string addressOf(int socket, bool ofPeer);

// Accepts connections in the background and serves each on a thread of its own, until the socket is shut
// down.
void acceptConnections(int listener, std::function<void(Connection&)> serve);

}  // namespace cloud
