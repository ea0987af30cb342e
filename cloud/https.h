// A small HTTPS server. One function handles all requests, and each connection carries one request.
#pragma once

#include <map>
#include <optional>

#include "cloud/config.h"
#include "cloud/connection.h"

namespace cloud {

struct CaseInsensitiveLess {
  bool operator()(std::string_view one, std::string_view other) const;
};
using Headers = std::map<std::string, std::string, CaseInsensitiveLess>;

struct Request {
  std::string method, target;  // as it was sent
  std::string path;            // decoded, without the query string
  std::map<std::string, std::string, std::less<>> parameters;
  Headers headers;
  std::string from;  // the client's IP address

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

  // Set by fault injection: the response is cut off, not sent at all, or held back halfway.
  bool isCut = false, isLost = false, isHeld = false;
};

// The body of a request, which can be read once. Before the server sends the response, it discards the unread
// part of the body: otherwise the response could get lost.
class Body {
 public:
  Body(Connection& connection, const Request& request);  // throws HttpError

  // Passes the body to `receive` in pieces. Throws HttpError 500 if `receive` returns false, and 413 if the
  // body is longer than `maxSize`.
  void read(const std::function<bool(std::string_view piece)>& receive, std::uint64_t maxSize = maxBodySize);
  std::string text(std::size_t maxSize);
  // The size of the body, or the limit if the size is unknown. Call it before reading.
  std::uint64_t declaredSize() const { return isChunked_ ? maxBodySize : remaining_; }
  bool discardRest();  // returns false if a part remains unread
  bool isClientConnected() const { return connection_.isConnected(); }

 private:
  static constexpr std::uint64_t maxBodySize = 500'000'000;
  int piece(char* into, int size);
  bool startChunk();

  Connection& connection_;
  bool isChunked_, expectsContinue_;
  std::uint64_t remaining_ = 0;
};

class HttpsServer {
 public:
  // May throw Refused (sent with status 200) or HttpError.
  using Handler = std::function<void(const Request&, Response&, Body&)>;

  // `name` stands for the service in the log and in the rules of fault injection.
  HttpsServer(std::string name, const Config& config, Handler handler);

  bool listen(const std::string& address, int port);  // runs in the background; false: the port is taken
  void stop();

  static int activeRequests();  // the number of requests in progress in all servers

 private:
  void serve(Connection& connection);
  void respond(const Request&, Response&, Body&);

  std::string name_;
  Handler handler_;
  SSL_CTX* tls_;
  int listener_ = -1;
};

SSL_CTX* makeTlsContext(const Config& config);

std::string httpDate(std::time_t time);  // "Thu, 17 Nov 2005 18:49:58 GMT"

// Responds with a file, or with the requested part of it. Throws HttpError 404 if there is no such file.
void sendFile(const Request& request, Response& response, const std::string& path);

}  // namespace cloud
