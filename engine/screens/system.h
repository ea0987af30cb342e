// The interface between the app and the operating system.
#pragma once

#include <exception>

#include "engine/base/platform.h"
#include "engine/files/files.h"

namespace engine {

// ---- Life cycle ----
enum class SystemEvent { start, suspend, resume, exit };  // an active app gets suspend before exit
Listener onSystem(std::function<void(SystemEvent)> handler);
void quit();  // the app gets SystemEvent::exit first

struct Failure {
  std::string message, trace;
};
// Sets the handler for exceptions from callbacks. The event loop continues after them.
void onFailure(std::function<void(const Failure&)> handler);

// ---- Alerts ----
// Shows an alert above everything else. Timers and animations continue meanwhile. `pressed` gets the index of
// the pressed button, starting at 0.
void alert(std::string title, std::string message, std::vector<std::string> buttons,
           std::function<void(int pressed)> pressed = {});

// ---- Browser and clipboard ----
bool openAddress(std::string_view address);  // in the system's browser; only http and https
void copyText(std::string_view text);        // to the clipboard
std::string copiedText();

// ---- For the window and tests ----
void systemEvent(SystemEvent event);
bool quitting();
void callbackFailed(std::exception_ptr error);  // the event loop calls this after an exception

struct SystemFunctions {  // implemented by the window or a test
  std::function<bool(const std::string&)> openAddress{};
  std::function<void(const std::string&)> copyText{};
  std::function<std::string()> copiedText{};
};
void setSystemFunctions(SystemFunctions functions);

}  // namespace engine
