// The app's window and event loop.
#pragma once

#include "engine/files/files.h"

namespace engine {

struct FirstPicture {
  Path file;
  bool isEnlarged = false;  // shown at twice its size or more
};

struct AppSetup {
  std::string title;
  Path icon{};
  std::vector<FirstPicture> pictures{};  // of the first screen; decoded in the background at the start
  char** arguments = nullptr;            // the command line, for a restart
  std::function<void()> start;           // starts the app; folders, settings and stage are ready
};

// Opens the window and runs the app until it is closed or quits. Returns the process's exit code.
int runApp(AppSetup setup);

// Paints changes immediately. For benchmarks.
void paintWindow();

}  // namespace engine
