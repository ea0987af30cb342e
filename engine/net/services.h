// The services that the app talks to, when they run on this machine: found, or started as a process of their
// own that ends soon after the last app which uses them, however that app ends.
#pragma once

#include "engine/data/json.h"

namespace engine {

struct LocalServices {
  std::string program;  // storymint-cloud
  std::string folder;   // its data folder
  std::vector<std::string> options{};
};
LocalServices usualServices();  // the program beside this one, and the folder in the user's own data

// Their settings block, as soon as they answer; takes some 50 ms when they have to be started, and longer the
// very first time. Nothing: they can't run; the log says why. Blocks, and may be called beside.
std::optional<Json> startServices(const LocalServices& services = usualServices());

// For the app: other services that the settings name are left alone; otherwise it starts the local ones, and
// the settings take over their addresses and keys.
[[nodiscard]] bool findServices(const LocalServices& services = usualServices());

// For requests that reach nobody: somebody may have ended the local services that were found. True: they
// answer.
[[nodiscard]] bool findServicesAgain();

}  // namespace engine
