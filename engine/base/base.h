// The few words that every part of the engine uses.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

using namespace std::chrono_literals;
using namespace std::string_literals;

// A span of the app's time: 600ms, or Ms(a number that a child typed).
using Ms = std::chrono::duration<double, std::milli>;

using Bytes = std::string;

// Writes one diagnostic line, exactly as given. Never print a key, a password or a token.
void print(std::string_view line);

// What a listener for the whole run (keys, frames, system events) gives back. Removing twice is safe.
class Listener {
 public:
  Listener() = default;
  explicit Listener(std::function<void()> removal) : removal_(std::move(removal)) {}
  void remove() {
    if (auto removal = std::exchange(removal_, nullptr)) removal();
  }
  explicit operator bool() const { return removal_ != nullptr; }

 private:
  std::function<void()> removal_;
};

// Who else hears the printed lines, from whatever thread they come: a test, a file.
Listener onPrint(std::function<void(std::string_view line)> heard);

}  // namespace engine
