#include "engine/screens/system.h"

#include "engine/base/error_context.h"
#include "engine/base/events.h"
#include "engine/base/listeners.h"
#include "engine/net/http.h"
#include "engine/touch/touch.h"

namespace engine {
namespace {

struct System {
  Listeners<void(SystemEvent)> listeners;
  std::function<void(const Failure&)> failed;
  bool quitting = false, awake = false;
  SystemFunctions functions;
};
System& theSystem() {
  static System current;
  return current;
}

}  // namespace

Listener onSystem(std::function<void(SystemEvent)> handler) {
  return theSystem().listeners.add(std::move(handler));
}

void systemEvent(SystemEvent event) {
  // An active app is suspended before it ends, as on tablets.
  if (event == SystemEvent::exit && theSystem().awake) systemEvent(SystemEvent::suspend);
  if (event == SystemEvent::suspend) cancelTouches();  // the app won't be told when these fingers are lifted
  theSystem().awake = event == SystemEvent::start || event == SystemEvent::resume;
  theSystem().listeners.each([&](auto& listener) { guarded([&] { listener(event); }); });
}

void quit() { theSystem().quitting = true; }
bool quitting() { return theSystem().quitting; }

void onFailure(std::function<void(const Failure&)> handler) { theSystem().failed = std::move(handler); }

void callbackFailed(std::exception_ptr error) {
  Failure failure{"An unknown error", ErrorContext::takeTrail()};
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& known) {
    failure.message = known.what();
  } catch (...) {
  }
  print("Error: " + failure.message + "\n" + failure.trace);
  if (theSystem().failed) theSystem().failed(failure);
}

void setSystemFunctions(SystemFunctions functions) { theSystem().functions = std::move(functions); }

bool openAddress(std::string_view address) {
  if (!isWebAddress(address)) {
    print("Only web addresses are opened, not " + std::string(address));
    return false;
  }
  auto& open = theSystem().functions.openAddress;
  return open && open(std::string(address));
}
void copyText(std::string_view text) {
  if (auto& copy = theSystem().functions.copyText) copy(std::string(text));
}
std::string copiedText() {
  auto& copied = theSystem().functions.copiedText;
  return copied ? copied() : "";
}

}  // namespace engine
