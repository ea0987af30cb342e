// Requests to web servers: later with events, or blocking. Certificates are checked; the settings can name
// one more to trust ("trustedCertificate", PEM text).
#pragma once

#include <map>
#include <memory>

#include "engine/files/files.h"

namespace engine {

struct HttpRequest {
  std::string url;
  std::string method = "GET";
  // Only these are sent, besides what HTTP itself needs.
  std::vector<std::pair<std::string, std::string>> headers{};
  Bytes body{};
  std::optional<Path> bodyFile{};  // in place of `body`
  std::optional<Path> into{};  // the body goes into this file; no older one stands there from the start on
  Ms timeout = 30s;            // without any progress
};

inline const std::string fileNotWritten = "The file can't be written.";  // the disk is full, or closed

struct HttpAnswer {
  int status = 0;                              // 0: no answer came, `error` says why
  std::map<std::string, std::string> headers;  // names in lower case
  Bytes body;
  std::string error;  // "The request timed out." when it did
  bool ok() const { return error.empty() && status < 400; }
};

struct HttpEvents {
  std::function<void(const HttpAnswer& head)> began{};  // status and headers are there, whatever they say
  std::function<void(double bytes, double expected)> progress{};  // expected 0: not known
  std::function<void(const HttpAnswer&)> ended{};                 // exactly once, unless cancelled
};

// A handle on a running request. After a cancel no event comes any more; cancelling twice or nothing is safe.
class HttpCall {
 public:
  void cancel();
  bool running() const;
  struct State;
  std::shared_ptr<State> state;
};

HttpCall http(HttpRequest request, HttpEvents events);
inline HttpCall http(HttpRequest request, std::function<void(const HttpAnswer&)> ended) {
  return http(std::move(request), HttpEvents{.ended = std::move(ended)});
}

HttpAnswer httpNow(const HttpRequest& request);  // blocks

// Keeps letters, digits, "-._~" and what is `kept`.
std::string percentEncoded(std::string_view text, std::string_view kept = "");

// Whether it is the whole address of something on the web: "https://..." or "http://...".
bool isWebAddress(std::string_view address);

}  // namespace engine
