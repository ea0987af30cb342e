// The program: opens the app in a window. The services on this machine start while the window opens.
#include <future>

#include "app/start.h"
#include "engine/net/services.h"
#include "engine/window/window.h"

int main() {
  auto services = std::async(std::launch::async, [] {
    return engine::openSettings(engine::usualSettingsFile()) && engine::findServices();
  });
  return engine::runApp({.title = "Storymint", .icon = "assets/app_icon.png", .start = [&] {
                           if (!services.get()) engine::print("The app goes on without its services");
                           app::startApp();
                         }});
}
