// An HTTPS server as the services here need it: one function answers everything, one thread a connection.
#pragma once

#include <httplib.h>

#include <atomic>
#include <functional>
#include <memory>

#include "cloud/place.h"

namespace cloud {

// What a request brings along, read once. What nobody reads is taken off the line before the answer goes out,
// or the answer could get lost.
class Body {
 public:
  explicit Body(const httplib::ContentReader* reader) : reader_(reader) {}

  // Where `take` gives false, the rest is passed over and it ends with 500.
  void read(const std::function<bool(std::string_view piece)>& take);
  std::string text(std::size_t most);  // longer ones end with 413
  void drop();

 private:
  const httplib::ContentReader* reader_;
};

class HttpsServer {
 public:
  // May throw Refused (answered with 200) or HttpError.
  using Answer = std::function<void(const httplib::Request&, httplib::Response&, Body&)>;

  // `name` is what tests call the service when they make it fail.
  HttpsServer(std::string name, const Place& place, Answer answer);
  ~HttpsServer();

  bool listen(const std::string& address, int port);  // begins beside; false when the port is taken
  void stop();

  static int running();  // requests that are being answered, by all servers

 private:
  void respond(const httplib::Request&, httplib::Response&, Body body);

  std::string name_;
  Answer answer_;
  struct Server;
  std::unique_ptr<Server> server_;
};

bool useCertificate(SSL_CTX& tls, const Place& place);

// Answers with a file: whole, or the ranges that were asked for. 404 when there is none.
void sendFile(httplib::Response& response, const std::string& place, const std::string& type);

std::string contentType(std::string_view name);  // by the name's ending

}  // namespace cloud
