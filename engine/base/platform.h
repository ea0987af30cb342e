// The platform whose conventions the app follows. It can differ from the system on which the app runs: the
// default is Android, also on a Linux desktop. The app and tests can set another platform.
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
