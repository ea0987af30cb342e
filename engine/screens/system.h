// What the app learns of the system around it, and asks of it.
#pragma once

#include "engine/files/files.h"

namespace engine {

// ---- Build and platform ----
struct Platform {
  std::string name = "Android";  // as the system reports it: "Android", "iPhone OS" or "Win"
  bool simulator = false;
};
const Platform& platform();
void setPlatform(Platform platform);

// ---- Life ----
enum class SystemEvent { start, suspend, resume, exit };
Listener onSystem(std::function<void(SystemEvent)> handler);
void quit();  // exit comes first

// The one listener for errors that a callback raised; the loop goes on.
struct Failure {
  std::string message, trace;
};
void onFailure(std::function<void(const Failure&)> handler);

// ---- Alerts: above everything, while the clock goes on ----
// `pressed` is told the button's index, from 0 on.
void alert(std::string title, std::string message, std::vector<std::string> buttons,
           std::function<void(int pressed)> pressed = {});

// ---- Neighbours ----
bool openAddress(std::string_view address);  // in the system's browser; only http and https
void copyText(std::string_view text);        // to the clipboard
std::string copiedText();

// ---- For the window and tests ----
void systemEvent(SystemEvent event);
bool quitting();

}  // namespace engine
