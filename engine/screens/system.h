// What the app learns of the system around it, and asks of it.
#pragma once

#include <exception>

#include "engine/base/platform.h"
#include "engine/files/files.h"

namespace engine {

// ---- Life ----
enum class SystemEvent { start, suspend, resume, exit };  // an app that is awake is suspended before its exit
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
void callbackFailed(std::exception_ptr error);  // the loop's `failed` hook (engine/base/events.h)

struct Neighbours {  // how the window, or a test, does it
  std::function<bool(const std::string&)> openAddress{};
  std::function<void(const std::string&)> copyText{};
  std::function<std::string()> copiedText{};
};
void setNeighbours(Neighbours neighbours);

}  // namespace engine
