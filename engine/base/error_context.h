// Describes what the app was doing when a callback failed, for error reports.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <utility>

namespace engine {

// Describes the callback that the current scope runs. The description is only built when an exception leaves
// the scope.
//   `ErrorContext here([&] { return "a touch on " + object.name(); });`
class ErrorContext {
 public:
  explicit ErrorContext(std::function<std::string()> describe)
      : describe_(std::move(describe)), errors_(std::uncaught_exceptions()) {}
  ~ErrorContext() {
    if (std::uncaught_exceptions() > errors_) trail() += "during " + describe_() + "\n";
  }
  ErrorContext(const ErrorContext&) = delete;
  ErrorContext& operator=(const ErrorContext&) = delete;

  // Returns the descriptions collected since the last call, one per line, the innermost first.
  static std::string takeTrail() { return std::exchange(trail(), {}); }

 private:
  static std::string& trail() {
    static std::string lines;
    return lines;
  }
  std::function<std::string()> describe_;
  int errors_;
};

}  // namespace engine
