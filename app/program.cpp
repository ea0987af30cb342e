// The main program: opens the app in a window. If the app uses services on this machine, they start while
// the window opens.
//
//   storymint school     enables all features and prints the accounts to sign in with
#include <fstream>
#include <future>
#include <iostream>

#include "app/features.h"
#include "app/start.h"
#include "engine/net/services.h"
#include "engine/window/window.h"

namespace {

const std::vector<engine::FirstPicture> titlePage{
    {"assets/title_page.png"},      {"assets/create.png"},     {"assets/read.png"},
    {"assets/door_classrooms.png"}, {"assets/door_learn.png"}, {"Reader/assets/logo.png", true}};

void printAccounts() {
  std::ifstream accounts(engine::defaultServices().folder + "/passwords.txt");
  std::cout << "Accounts to sign in with:\n"
            << std::string(std::istreambuf_iterator<char>(accounts), {}) << std::flush;
}

}  // namespace

int main(int count, char** arguments) {
  engine::waitForDisk({engine::settingsHome(), engine::dataHome()});
  app::areAllFeaturesEnabled = count > 1 && arguments[1] == std::string_view("school");
  auto services = std::async(std::launch::async, [] {
    return engine::openSettings(engine::defaultSettingsFile()) && engine::findServices();
  });
  return engine::runApp({.title = "Storymint",
                         .icon = "assets/app_icon.png",
                         .pictures = titlePage,
                         .arguments = arguments,
                         .start = [&] {
                           if (!services.get()) engine::print("The app continues without its services");
                           // If the services run on a school's server, the list of accounts is there, not on
                           // this machine.
                           if (app::areAllFeaturesEnabled && engine::setting("localServices") == "true")
                             printAccounts();
                           app::startApp();
                         }});
}
