// How the all-in-one client's files tell the log what has come of a request.
#pragma once

#include "app/parse/parts.h"

namespace app {

inline const std::string rule(71, '-');
inline const std::string notConnected = "Failed to connect to Jubra N Grow Store. Error = ";

// A line for each outcome; the service's error follows the second.
inline Chain tellOutcome(AwaitedReply asked, std::string done, std::string failed, bool withError = true) {
  Reply reply = co_await asked;
  print(!reply.failed() ? done : failed + (withError ? reply.error : ""));
}

// "title = The Lion bookVersion = 2"
inline std::string fieldsOf(const Json& record, std::initializer_list<const char*> names) {
  std::string line;
  for (std::string name : names) line += (line.empty() ? "" : " ") + name + " = " + textAt(record, name);
  return line;
}

void logReviewNews(const ReviewNews& news);

}  // namespace app
