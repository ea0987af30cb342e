#include "cloud/connection.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/err.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <thread>

namespace cloud {

using namespace engine;

namespace {

std::size_t maxConnections() {
  static const std::size_t limit = [] {
    rlimit handles{};
    getrlimit(RLIMIT_NOFILE, &handles);
    handles.rlim_cur = std::min<rlim_t>(handles.rlim_max, 10'000);
    setrlimit(RLIMIT_NOFILE, &handles);
    // Leaves enough handles for open files, and for the second connection that each FTP transfer needs.
    return std::size_t(handles.rlim_cur / 4);
  }();
  return limit;
}

// Returns how many connections one IP address may have. The limit is high, since all tablets of a school may
// share one address, and each tablet has several connections.
std::size_t maxPerAddress() { return maxConnections() * 2 / 5; }

// Added to the number of bytes that a connection has transferred. Otherwise a new connection would count as
// slow.
constexpr double headStart = 64'000;

std::mutex registryMutex;
auto& connections = *new std::vector<Connection*>;  // in the order of arrival

}  // namespace

Connection::Connection(int socket, std::string from) : from(std::move(from)), socket_(socket) {
  int on = 1;
  setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  // Keeps the system's send buffer small. While the system sends a large buffer over a slow connection, this
  // program can write nothing more, and would take the connection for inactive.
  const int bytes = 32'000;
  setsockopt(socket_, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &bytes, sizeof bytes);
  setTimeout(10s);
}

Connection::~Connection() {
  if (tls_ && isIntact_) SSL_shutdown(tls_);
  SSL_free(tls_);
  // After `close`, a new connection can get the same socket number. Without the lock, another thread could
  // still call `disconnect` for this connection, and would shut down the new one.
  std::lock_guard lock(registryMutex);
  std::erase(connections, this);
  close(socket_);
}

double Connection::speed() const {
  std::chrono::duration<double> age = std::chrono::steady_clock::now() - openedAt_;
  return (headStart + double(transferred_)) / (1 + age.count());
}

void Connection::enforceLimit() {
  std::lock_guard lock(registryMutex);
  std::vector<Connection*> all, own;
  for (auto* other : connections) {
    if (other->isClosing_) continue;
    all.push_back(other);
    if (other->from == from) own.push_back(other);
  }
  const bool isOwnFull = own.size() >= maxPerAddress();
  if (isOwnFull || all.size() >= maxConnections()) {
    auto& candidates = isOwnFull ? own : all;
    auto closed = std::ranges::find_if(candidates, [](Connection* other) { return !other->isActive_; });
    if (closed == candidates.end()) closed = std::ranges::min_element(candidates, {}, &Connection::speed);
    (*closed)->disconnect();
  }
  connections.push_back(this);
}

// If responses take up too much memory, the connection that would need the longest for its whole response is
// closed, not the one with the largest response. Otherwise a client that leaves many small responses unread
// could get the connections of others closed, because their responses are larger.
double Connection::estimatedTime() const {
  const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - responseStart_;
  return double(responseSize_) * waited.count() / (headStart + double(transferred_));
}

void Connection::disconnect() {
  isClosing_ = true;
  shutdown(socket_, SHUT_RDWR);
}

void Connection::registerResponse(std::size_t size) {
  std::lock_guard lock(registryMutex);
  responseSize_ = size;
  responseStart_ = std::chrono::steady_clock::now();
  const auto enforce = [this](std::uint64_t limit, bool isOwn) {
    for (;;) {
      std::uint64_t total = 0;
      Connection* slowest = nullptr;
      for (auto* other : connections) {
        if (other->isClosing_ || (isOwn && other->from != from)) continue;
        total += other->responseSize_;
        if (other != this && other->responseSize_ &&
            (!slowest || other->estimatedTime() > slowest->estimatedTime()))
          slowest = other;
      }
      if (total <= limit || !slowest) return;
      slowest->disconnect();
    }
  };
  enforce(200'000'000, true);
  enforce(500'000'000, false);
}

void Connection::setTimeout(Ms time) {
  deadline_ = std::chrono::steady_clock::now() + std::chrono::duration_cast<std::chrono::milliseconds>(time);
}

void Connection::markActive() {
  isActive_ = true;
  setTimeout(30s);
}

bool Connection::wait(short events) {
  auto left =
      std::chrono::ceil<std::chrono::milliseconds>(deadline_ - std::chrono::steady_clock::now()).count();
  pollfd wait{socket_, events, 0};
  return left > 0 && poll(&wait, 1, int(left)) == 1;
}

// Repeats a step of reading or writing until it has transferred something.
int Connection::transfer(short events, const std::function<int()>& step) {
  for (;;) {
    ERR_clear_error();
    int done = step();
    if (done > 0) {
      transferred_ += std::uint64_t(done);
      // 2 kB per second keep the connection open. A transfer never moves the deadline beyond 30 s from now.
      if (isActive_)
        deadline_ =
            std::min(deadline_ + std::chrono::microseconds(500LL * done),
                     std::max(deadline_, std::chrono::steady_clock::now() + std::chrono::seconds(30)));
      return done;
    }
    int reason = tls_ ? SSL_get_error(tls_, done) : done == 0 ? SSL_ERROR_ZERO_RETURN : SSL_ERROR_NONE;
    if (reason == SSL_ERROR_ZERO_RETURN) return 0;
    if (tls_) events = reason == SSL_ERROR_WANT_READ ? POLLIN : reason == SSL_ERROR_WANT_WRITE ? POLLOUT : 0;
    bool mayGoOn = tls_ ? events != 0 : errno == EAGAIN;
    if (!mayGoOn || !wait(events)) {
      isIntact_ = false;
      return -1;
    }
  }
}

bool Connection::startTls(SSL_CTX& context, std::string_view session, bool withTickets) {
  buffer_.clear();  // what arrived unencrypted must not count as encrypted
  tls_ = SSL_new(&context);
  SSL_set_session_id_context(tls_, reinterpret_cast<const unsigned char*>(session.data()),
                             unsigned(session.size()));
  if (!withTickets) SSL_set_num_tickets(tls_, 0);
  SSL_set_fd(tls_, socket_);
  return transfer(POLLIN, [&] { return SSL_accept(tls_); }) == 1;
}

int Connection::read(char* into, int size) {
  if (!buffer_.empty()) {
    size = int(buffer_.copy(into, std::size_t(size)));
    buffer_.erase(0, std::size_t(size));
    return size;
  }
  return transfer(POLLIN, [&] {
    return tls_ ? SSL_read(tls_, into, size) : int(recv(socket_, into, std::size_t(size), 0));
  });
}

std::string Connection::readUntil(std::string_view end, std::size_t maxSize) {
  std::string text;
  for (char piece[4096];;) {
    int size = read(piece, sizeof piece);
    auto searched = text.size() - std::min(text.size(), end.size() - 1);
    if (size > 0) text.append(piece, std::size_t(size));
    if (auto found = text.find(end, searched); found != std::string::npos && found + end.size() <= maxSize) {
      buffer_.insert(0, text, found + end.size());
      text.resize(found + end.size());
      return text;
    }
    if (size <= 0 || text.size() > maxSize) return text;
  }
}

bool Connection::write(std::string_view bytes) {
  while (!bytes.empty()) {
    auto size = std::min<std::size_t>(bytes.size(), 1 << 16);
    int sent = transfer(POLLOUT, [&] {
      return tls_ ? SSL_write(tls_, bytes.data(), int(size))
                  : int(send(socket_, bytes.data(), size, MSG_NOSIGNAL));
    });
    if (sent <= 0) return isIntact_ = false;
    bytes.remove_prefix(std::size_t(sent));
  }
  return true;
}

void Connection::linger() {
  if (tls_) SSL_shutdown(tls_);
  shutdown(socket_, SHUT_WR);
  setTimeout(1s);
  char piece[1 << 16];
  for (ssize_t got, left = 2'000'000; left > 0 && wait(POLLIN); left -= got)
    if ((got = recv(socket_, piece, sizeof piece, 0)) <= 0) break;
  isIntact_ = false;
}

bool Connection::isConnected() const {
  pollfd end{socket_, POLLRDHUP, 0};
  return poll(&end, 1, 0) == 0;
}

int listenOn(const std::string& address, int port) {
  int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
  setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in at{
      .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {}, .sin_zero = {}};
  inet_pton(AF_INET, address.c_str(), &at.sin_addr);
  if (bind(listener, reinterpret_cast<sockaddr*>(&at), sizeof at) == 0 && ::listen(listener, 1024) == 0)
    return listener;
  close(listener);
  return -1;
}

std::string addressOf(int socket, bool ofPeer) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  (ofPeer ? getpeername : getsockname)(socket, reinterpret_cast<sockaddr*>(&address), &size);
  char text[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
  return text;
}

void acceptConnections(int listener, std::function<void(Connection&)> serve) {
  std::thread([listener, serve = std::move(serve)] {
    for (;;) {
      int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
      if (socket < 0) {
        if (errno == EINVAL || errno == EBADF) return;  // the socket was shut down
        std::this_thread::sleep_for(10ms);              // too many files are open
        continue;
      }
      auto connection = std::make_shared<Connection>(socket, addressOf(socket, true));
      connection->enforceLimit();
      try {
        std::thread([connection = std::move(connection), serve] {
          try {
            serve(*connection);
          } catch (...) {  // any error ends only this connection
            print("A request from " + connection->from + " ended with an error");
          }
        }).detach();
      } catch (const std::system_error&) {  // no more threads can be started, so the connection is closed
      }
    }
  }).detach();
}

}  // namespace cloud
