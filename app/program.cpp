// The program: opens the app in a window.
#include "app/main.h"
#include "engine/net/services.h"
#include "engine/window/window.h"

int main() {
  return engine::runApp({.title = "Storymint", .icon = "assets/app_icon.png", .start = [] {
                           if (!engine::findServices()) engine::print("The app goes on without its services");
                           app::startApp();
                         }});
}
