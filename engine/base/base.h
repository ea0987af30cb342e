// Basic types and logging for all parts of the engine.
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

// A duration in milliseconds: 600ms, or Ms(x) for any number.
using Ms = std::chrono::duration<double, std::milli>;

using Bytes = std::string;

// Logs one line to stderr and to all `onPrint` listeners. Never log a key, a password or a token.
void print(std::string_view line);

// A handle to an added listener (for keys, frames, system events ...). The listener stays until remove() is
// called. Calling it twice is safe.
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

// Calls `callback` with every logged line, on the thread that logs it. The callback must not call `print`
// itself.
Listener onPrint(std::function<void(std::string_view line)> callback);

}  // namespace engine
