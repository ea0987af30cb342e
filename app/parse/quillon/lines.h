// What `AllInOneClient` writes to the log. It is an older client for the services, which no screen uses.
#pragma once

#include "app/parse/parts.h"

namespace app {

inline const std::string rule(71, '-');
inline const std::string notConnected = "Failed to connect to Jubra N Grow Store. Error = ";

// Logs the outcome of a request: `done`, or `failed` with the service's error.
inline DetachedTask logOutcome(ReplyTask request, std::string done, std::string failed,
                               bool withError = true) {
  Reply reply = co_await request;
  print(!reply.failed() ? done : failed + (withError ? reply.error : ""));
}

// Returns fields as text: "title = The Lion bookVersion = 2".
inline std::string fieldsOf(const Json& record, std::initializer_list<const char*> names) {
  std::string line;
  for (std::string name : names) line += (line.empty() ? "" : " ") + name + " = " + textAt(record, name);
  return line;
}

void logReviewResult(const ReviewResult& result);
void logReviewProgress(const ReviewProgress& progress);

}  // namespace app
