// The platform that the app runs on. Tests can replace it.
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
