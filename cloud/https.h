// An HTTPS server as the services here need it: one function answers everything, and each line has one
// request.
#pragma once

#include <map>
#include <optional>

#include "cloud/line.h"
#include "cloud/place.h"

namespace cloud {

struct IgnoringCapitals {
  bool operator()(std::string_view one, std::string_view other) const;
};
using Headers = std::map<std::string, std::string, IgnoringCapitals>;

struct Request {
  std::string method, target;  // as it was sent
  std::string path;            // without what is behind a "?", and decoded
  std::map<std::string, std::string, std::less<>> parameters;
  Headers headers;
  std::string from;  // the caller's address

  std::string header(const std::string& name) const;  // "" when it is absent
  std::string parameter(std::string_view name) const;
};

// An open file, or a part of it.
struct FilePart {
  std::shared_ptr<const int> file;
  std::uint64_t start = 0, size = 0;
};

struct Response {
  int status = 200;
  Headers headers;
  std::string body, type = "application/json";
  std::optional<FilePart> file;  // in place of the body

  // For tests, which make it fail on its way.
  bool isCut = false, isLost = false, isHeld = false;
};

// What a request brings along, read once. What nobody reads is taken off the line before the answer goes out,
// or the answer could get lost.
class Body {
 public:
  Body(Line& line, const Request& request);  // throws HttpError

  // Where `take` gives false, the rest is passed over and it ends with 500. Longer ones end with 413.
  void read(const std::function<bool(std::string_view piece)>& take, std::uint64_t most = longest);
  std::string text(std::size_t most);
  std::uint64_t announced() const { return isChunked_ ? longest : left_; }  // before it is read
  bool drop();  // false when there is too much of it
  bool isCallerThere() const { return line_.isThere(); }

 private:
  static constexpr std::uint64_t longest = 500'000'000;
  int piece(char* into, int size);
  bool startChunk();

  Line& line_;
  bool isChunked_, isAwaited_;
  std::uint64_t left_ = 0;
};

class HttpsServer {
 public:
  // May throw Refused (answered with 200) or HttpError.
  using Answer = std::function<void(const Request&, Response&, Body&)>;

  // `name` is what tests call the service when they make it fail.
  HttpsServer(std::string name, const Place& place, Answer answer);

  bool listen(const std::string& address, int port);  // begins beside; false when the port is taken
  void stop();

  static int running();  // requests that are being answered, by all servers

 private:
  void serve(Line& line);
  void respond(const Request&, Response&, Body&);

  std::string name_;
  Answer answer_;
  SSL_CTX* tls_;
  int listener_ = -1;
};

SSL_CTX* secureWith(const Place& place);

std::string httpDate(std::time_t time);  // "Thu, 17 Nov 2005 18:49:58 GMT"

// Answers with a file: whole, or the part that was asked for. 404 when there is none.
void sendFile(const Request& request, Response& response, const std::string& place);

}  // namespace cloud
