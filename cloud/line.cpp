#include "cloud/line.h"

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

std::size_t roomForAll() {
  static const std::size_t room = [] {
    rlimit handles{};
    getrlimit(RLIMIT_NOFILE, &handles);
    handles.rlim_cur = std::min<rlim_t>(handles.rlim_max, 10'000);
    setrlimit(RLIMIT_NOFILE, &handles);
    return std::size_t(handles.rlim_cur / 4);  // a line may need a file, and FTP two lines
  }();
  return room;
}

// All tablets of a school may come from one address, each with several lines.
std::size_t roomForOne() { return roomForAll() * 2 / 5; }

constexpr double lead = 64'000;  // bytes: else a new line would be taken for a slow one

std::mutex door;
auto& guests = *new std::vector<Line*>;  // in the order in which they came

}  // namespace

Line::Line(int socket, std::string from) : from(std::move(from)), socket_(socket) {
  int on = 1;
  setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  // On a slow line, what the system has still to send looks like silence: it gets little ahead.
  const int bytes = 32'000;
  setsockopt(socket_, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &bytes, sizeof bytes);
  expect(10s);
}

Line::~Line() {
  if (tls_ && isWhole_) SSL_shutdown(tls_);
  SSL_free(tls_);
  std::lock_guard held(door);  // nobody shuts down a socket that has another owner by now
  std::erase(guests, this);
  close(socket_);
}

double Line::pace() const {
  std::chrono::duration<double> age = std::chrono::steady_clock::now() - start_;
  return (lead + double(passed_)) / (1 + age.count());
}

void Line::takeRoom() {
  std::lock_guard held(door);
  std::vector<Line*> all, own;
  for (auto* guest : guests) {
    if (guest->isLeaving_) continue;
    all.push_back(guest);
    if (guest->from == from) own.push_back(guest);
  }
  const bool isOwnFull = own.size() >= roomForOne();
  if (isOwnFull || all.size() >= roomForAll()) {
    auto& some = isOwnFull ? own : all;
    auto leaves = std::ranges::find_if(some, [](Line* guest) { return !guest->isWanted_; });
    if (leaves == some.end()) leaves = std::ranges::min_element(some, {}, &Line::pace);
    (*leaves)->leave();
  }
  guests.push_back(this);
}

// By the size alone, whoever reads nothing of many answers could end each larger one, however well it moves.
double Line::needs() const {
  const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - keptSince_;
  return double(kept_) * waited.count() / (lead + double(passed_));
}

void Line::leave() {
  isLeaving_ = true;
  shutdown(socket_, SHUT_RDWR);
}

void Line::keeps(std::size_t answer) {
  std::lock_guard held(door);
  kept_ = answer;
  keptSince_ = std::chrono::steady_clock::now();
  const auto makeRoom = [this](std::uint64_t room, bool isOwn) {
    for (;;) {
      std::uint64_t all = 0;
      Line* slowest = nullptr;
      for (auto* guest : guests) {
        if (guest->isLeaving_ || (isOwn && guest->from != from)) continue;
        all += guest->kept_;
        if (guest != this && guest->kept_ && (!slowest || guest->needs() > slowest->needs())) slowest = guest;
      }
      if (all <= room || !slowest) return;
      slowest->leave();
    }
  };
  makeRoom(200'000'000, true);
  makeRoom(500'000'000, false);
}

void Line::expect(Ms time) {
  end_ = std::chrono::steady_clock::now() + std::chrono::duration_cast<std::chrono::milliseconds>(time);
}

void Line::isWanted() {
  isWanted_ = true;
  expect(30s);
}

bool Line::wait(short events) {
  auto left = std::chrono::ceil<std::chrono::milliseconds>(end_ - std::chrono::steady_clock::now()).count();
  pollfd wait{socket_, events, 0};
  return left > 0 && poll(&wait, 1, int(left)) == 1;
}

// Repeats one step of reading or writing until something has passed.
int Line::pass(short events, const std::function<int()>& step) {
  for (;;) {
    ERR_clear_error();
    int done = step();
    if (done > 0) {
      passed_ += std::uint64_t(done);
      // 2 kB a second are enough to keep it, and a fast start saves up for half a minute at most.
      if (isWanted_)
        end_ = std::min(end_ + std::chrono::microseconds(500LL * done),
                        std::max(end_, std::chrono::steady_clock::now() + std::chrono::seconds(30)));
      return done;
    }
    int reason = tls_ ? SSL_get_error(tls_, done) : done == 0 ? SSL_ERROR_ZERO_RETURN : SSL_ERROR_NONE;
    if (reason == SSL_ERROR_ZERO_RETURN) return 0;
    if (tls_) events = reason == SSL_ERROR_WANT_READ ? POLLIN : reason == SSL_ERROR_WANT_WRITE ? POLLOUT : 0;
    bool mayGoOn = tls_ ? events != 0 : errno == EAGAIN;
    if (!mayGoOn || !wait(events)) {
      isWhole_ = false;
      return -1;
    }
  }
}

bool Line::secure(SSL_CTX& context, std::string_view session, bool again) {
  heard_.clear();  // nothing that was said in the clear counts as said in private
  tls_ = SSL_new(&context);
  SSL_set_session_id_context(tls_, reinterpret_cast<const unsigned char*>(session.data()),
                             unsigned(session.size()));
  if (!again) SSL_set_num_tickets(tls_, 0);
  SSL_set_fd(tls_, socket_);
  return pass(POLLIN, [&] { return SSL_accept(tls_); }) == 1;
}

int Line::read(char* into, int size) {
  if (!heard_.empty()) {
    size = int(heard_.copy(into, std::size_t(size)));
    heard_.erase(0, std::size_t(size));
    return size;
  }
  return pass(POLLIN, [&] {
    return tls_ ? SSL_read(tls_, into, size) : int(recv(socket_, into, std::size_t(size), 0));
  });
}

std::string Line::readUntil(std::string_view end, std::size_t most) {
  std::string text;
  for (char piece[4096];;) {
    int size = read(piece, sizeof piece);
    auto searched = text.size() - std::min(text.size(), end.size() - 1);
    if (size > 0) text.append(piece, std::size_t(size));
    if (auto found = text.find(end, searched); found != std::string::npos && found + end.size() <= most) {
      heard_.insert(0, text, found + end.size());
      text.resize(found + end.size());
      return text;
    }
    if (size <= 0 || text.size() > most) return text;
  }
}

bool Line::write(std::string_view bytes) {
  while (!bytes.empty()) {
    auto size = std::min<std::size_t>(bytes.size(), 1 << 16);
    int sent = pass(POLLOUT, [&] {
      return tls_ ? SSL_write(tls_, bytes.data(), int(size))
                  : int(send(socket_, bytes.data(), size, MSG_NOSIGNAL));
    });
    if (sent <= 0) return isWhole_ = false;
    bytes.remove_prefix(std::size_t(sent));
  }
  return true;
}

void Line::linger() {
  if (tls_) SSL_shutdown(tls_);
  shutdown(socket_, SHUT_WR);
  expect(1s);
  char piece[1 << 16];
  for (ssize_t got, left = 2'000'000; left > 0 && wait(POLLIN); left -= got)
    if ((got = recv(socket_, piece, sizeof piece, 0)) <= 0) break;
  isWhole_ = false;
}

bool Line::isThere() const {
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

std::string addressOf(int socket, bool ofTheOtherSide) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  (ofTheOtherSide ? getpeername : getsockname)(socket, reinterpret_cast<sockaddr*>(&address), &size);
  char text[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
  return text;
}

void welcome(int listener, std::function<void(Line&)> serve) {
  std::thread([listener, serve = std::move(serve)] {
    for (;;) {
      int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
      if (socket < 0) {
        if (errno == EINVAL || errno == EBADF) return;  // it was shut down
        std::this_thread::sleep_for(10ms);              // too many files are open
        continue;
      }
      auto line = std::make_shared<Line>(socket, addressOf(socket, true));
      line->takeRoom();
      try {
        std::thread([line = std::move(line), serve] {
          try {
            serve(*line);
          } catch (...) {  // whatever it is, it ends this line and not the services
            print("A request from " + line->from + " ended with an error");
          }
        }).detach();
      } catch (const std::system_error&) {  // the system gives no more threads
      }
    }
  }).detach();
}

}  // namespace cloud
