// The trail that an error leaves: what the app was doing when a callback failed.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <utility>

namespace engine {

// Stands in a function while it runs a callback; costs nothing unless an error passes through.
//   During here([&] { return "a touch on " + object.name(); });
class During {
 public:
  explicit During(std::function<std::string()> what)
      : what_(std::move(what)), errors_(std::uncaught_exceptions()) {}
  ~During() {
    if (std::uncaught_exceptions() > errors_) trail() += "during " + what_() + "\n";
  }
  During(const During&) = delete;
  During& operator=(const During&) = delete;

  static std::string takeTrail() { return std::exchange(trail(), {}); }

 private:
  static std::string& trail() {
    static std::string lines;
    return lines;
  }
  std::function<std::string()> what_;
  int errors_;
};

}  // namespace engine
