// HTTP requests, asynchronous with events, or blocking. Certificates are checked. The setting
// "trustedCertificate" (PEM text) can add a trusted one.
#pragma once

#include <map>
#include <memory>

#include "engine/files/files.h"

namespace engine {

struct HttpRequest {
  std::string url;
  std::string method = "GET";
  // No other headers are sent, except those that HTTP itself needs.
  std::vector<std::pair<std::string, std::string>> headers{};
  Bytes body{};
  std::optional<Path> bodyFile{};  // instead of `body`
  std::optional<Path> into{};      // the file for the response body; an older one is deleted at the start
  Ms timeout = 30s;                // the longest time without progress
};

inline const std::string fileNotWritten = "The file can't be written.";  // the disk is full or read-only

struct HttpResponse {
  int status = 0;                              // 0: the request has failed, and `error` has the reason
  std::map<std::string, std::string> headers;  // names in lower case
  Bytes body;                                  // empty if it was stored in the file `into`
  std::string error;                           // "The request timed out." when it did
  bool ok() const { return error.empty() && status < 400; }
};

struct HttpEvents {
  std::function<void(const HttpResponse& head)> began{};          // the response's headers have arrived
  std::function<void(double bytes, double expected)> progress{};  // expected 0: unknown
  std::function<void(const HttpResponse&)> ended{};               // exactly once, unless cancelled
};

// A handle to a running request. After cancel() no more events are called. cancel() is always safe: twice,
// after the end, and on an empty handle.
class HttpCall {
 public:
  void cancel();
  bool running() const;
  struct State;
  std::shared_ptr<State> state;
};

HttpCall http(HttpRequest request, HttpEvents events);
inline HttpCall http(HttpRequest request, std::function<void(const HttpResponse&)> ended) {
  return http(std::move(request), HttpEvents{.ended = std::move(ended)});
}

HttpResponse httpBlocking(const HttpRequest& request);

// Percent-encodes all characters except letters, digits, "-._~" and those in `allowed`.
std::string percentEncoded(std::string_view text, std::string_view allowed = "");

// Returns whether a text is a complete URL: "https://..." or "http://...".
bool isWebAddress(std::string_view address);

}  // namespace engine
