// The platform whose conventions the app follows: Android's, also on a Linux desktop. Tests can replace it.
#pragma once

#include <string>

namespace engine {

struct Platform {
  std::string name = "Android";  // "Android", "iPhone OS" or "Win"
  bool simulator = false;
};

inline Platform& currentPlatform() {
  static Platform current;
  return current;
}
inline const Platform& platform() { return currentPlatform(); }
inline void setPlatform(Platform platform) { currentPlatform() = std::move(platform); }

}  // namespace engine
