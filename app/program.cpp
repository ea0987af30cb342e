// The program: opens the app in a window. The services on this machine start while the window opens.
//
//   storymint school     all doors are open, and it prints who there is to sign in as
#include <fstream>
#include <future>
#include <iostream>

#include "app/doors.h"
#include "app/start.h"
#include "engine/net/services.h"
#include "engine/window/window.h"

namespace {

const std::vector<engine::FirstPicture> titlePage{
    {"assets/title_page.png"},      {"assets/create.png"},     {"assets/read.png"},
    {"assets/door_classrooms.png"}, {"assets/door_learn.png"}, {"Reader/assets/logo.png", true}};

void printAccounts() {
  std::ifstream accounts(engine::usualServices().folder + "/passwords.txt");
  std::cout << "Accounts to sign in with:\n"
            << std::string(std::istreambuf_iterator<char>(accounts), {}) << std::flush;
}

}  // namespace

int main(int count, char** words) {
  app::allDoors = count > 1 && words[1] == std::string_view("school");
  auto services = std::async(std::launch::async, [] {
    return engine::openSettings(engine::usualSettingsFile()) && engine::findServices();
  });
  return engine::runApp({.title = "Storymint",
                         .icon = "assets/app_icon.png",
                         .pictures = titlePage,
                         .words = words,
                         .start = [&] {
                           if (!services.get()) engine::print("The app goes on without its services");
                           // Those of a school's services stand on its own machine.
                           if (app::allDoors && engine::setting("localServices") == "true") printAccounts();
                           app::startApp();
                         }});
}
