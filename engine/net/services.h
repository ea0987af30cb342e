// Finds or starts the services on this machine. They run in a process of their own, which ends soon after the
// last app that uses them, even if that app crashes.
#pragma once

#include "engine/data/json.h"

namespace engine {

struct LocalServices {
  std::string program;  // storymint-cloud
  std::string folder;   // its data folder
  std::vector<std::string> options{};
};
LocalServices defaultServices();  // the program in the app's folder, and its data in the user's data folder

// Starts the services unless they run already, waits until they are ready, and returns their settings.
// Returns nothing if they can't run; the log has the reason. Blocks, for some 50 ms if it has to start them,
// and for longer the very first time. May be called on any thread.
std::optional<Json> startServices(const LocalServices& services = defaultServices());

// Starts the local services and stores their addresses and keys in the settings, unless the settings name
// other services. Returns false after a failure.
[[nodiscard]] bool findServices(const LocalServices& services = defaultServices());

// Starts the local services again if the app uses them and they have ended. Called when a request can't
// connect. Returns true if they are ready.
[[nodiscard]] bool restartServices();

}  // namespace engine
