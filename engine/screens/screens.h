// Screens and modules. The app lists its modules once; a screen is entered by its module's path with dots.
#pragma once

#include "engine/base/base.h"

namespace engine {

struct Module {
  std::string path;                // "creator.project_page"
  std::function<void()> load{};    // once a run, at first use; nothing of the module runs before
  std::function<void()> create{};  // a module with a create step is a screen
  std::function<void()> enter{};
  std::function<void()> exit{};
  std::function<void()> destroy{};  // when it is purged, so that the next entry creates it anew
};
void setModules(std::vector<Module> modules);

// Loads a module without entering it; twice is once. False: there is none of that name.
bool load(std::string_view path);

// The old screen's exit, then the new one's load (the first time), create and enter, and the old one is
// purged: all within the call. Entering the current screen, or a name that doesn't exist, does nothing but a
// log line.
void goTo(std::string_view path);
const std::string& currentScreen();

}  // namespace engine
