// What the app learns of the device that it runs on. Tests set both.
#pragma once

#include <string>

namespace engine {

struct Platform {
  std::string name = "Android";  // as the system reports it: "Android", "iPhone OS" or "Win"
  bool simulator = false;
};

inline Platform& currentPlatform() {
  static Platform current;
  return current;
}
inline const Platform& platform() { return currentPlatform(); }
inline void setPlatform(Platform platform) { currentPlatform() = std::move(platform); }

}  // namespace engine
