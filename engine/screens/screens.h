// Screens and modules. The app registers its modules once; a screen is entered by its module's path.
#pragma once

#include "engine/base/base.h"

namespace engine {

struct Module {
  std::string path;                // "creator.project_page"
  std::function<void()> load{};    // once per run, at first use, before anything else of the module
  std::function<void()> create{};  // a module with a create step is a screen
  std::function<void()> enter{};
  std::function<void()> exit{};
  std::function<void()> destroy{};  // after exit; the next entry creates it again
};
void setModules(std::vector<Module> modules);

// Loads a module without entering it, if it isn't loaded yet. Returns false if there is no such module.
bool load(std::string_view path);

// Switches to another screen. Within this call it runs the old screen's exit, the new one's load (the first
// time), create and enter, and the old one's destroy. Entering the current screen or an unknown one only
// writes a log line.
void goTo(std::string_view path);
const std::string& currentScreen();

}  // namespace engine
