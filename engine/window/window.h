// The app in a real window.
#pragma once

#include "engine/files/files.h"

namespace engine {

struct FirstPicture {
  Path file;
  bool isEnlarged = false;  // and shows its sharper twin on every screen
};

struct AppSetup {
  std::string title;
  Path icon{};
  std::vector<FirstPicture> pictures{};  // of the first screen: decoded beside, while the window opens
  char** words = nullptr;                // the command line, to start again with
  std::function<void()> start;           // the start script: folders, settings and stage are there
};

// Opens the window and runs the app until it is closed or quits. Gives the process's exit code.
int runApp(AppSetup setup);

// Paints what has changed right now, and waits until it is on the screen. For benchmarks.
void paintWindow();

}  // namespace engine
