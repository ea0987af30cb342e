#include "app/start.h"

#include <algorithm>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/databases.h"
#include "app/look.h"
#include "app/main.h"
#include "app/modules.h"
#include "app/parse/parsehandler.h"
#include "app/result_handlers.h"
#include "app/toast.h"
#include "app/usage.h"
#include "engine/stage/background.h"

namespace app {
namespace {

std::string platformName() {
  if (deviceName == "Win32") return "Win";
  return deviceName == "Apple" ? "iPhone OS" : "Android";
}

void writeFirstMessage() {
  const Path file = documents / "msgFromUser.txt";
  if (fileExists(file)) return;
  bool written = writeFile(file, messageStamp() + "\r\nFirst time file created on device: " + deviceName +
                                     " in StorymintChildrenBook.\r\n\r\n\r\n");
  if (!written) print("The message file could not be created");
}

bool onKeyEvent1(const Key& key) {
  if (!key.down) return false;
  if (key.name == "back" || (platform().simulator && key.name == "b")) {
    alert("EXIT", "ARE YOU SURE?", {"NO", "YES"}, [](int pressed) {
      if (pressed == 1) quit();
    });
    return true;
  }
  if (deviceName == "Apple" && key.name == "enter") {
    endTyping();
    return true;
  }
  return false;
}

// Saves the usage counters when the app is suspended, and closes the databases when it ends.
void onSystemEvent(SystemEvent event) {
  if (event == SystemEvent::exit) return closeDatabases();
  if (event == SystemEvent::suspend) {
    if (updateUsageCounters()) parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
    return;
  }
  startUsageTimer();
  if (event == SystemEvent::resume)
    if (auto record = parseHandlerPBF->loadAppGlobalData()) gAppGlobalData = *record;
}

// An error may repeat in every frame. After the user has closed the message, it is not shown again for a
// while, so that the user can leave the page that causes the error.
void showFailure(const Failure& failure) {
  static std::map<std::string, Ms> hiddenUntil;
  const std::string message = failure.message + " \nStackTrace: " + failure.trace;
  if (now() < hiddenUntil[message]) return;
  hiddenUntil[message] = Ms::max();
  alert("Alert", message, {"OK"}, [=](int) { hiddenUntil[message] = now() + 10s; });
}

// Each installation of the services encrypts the animated characters with its own key. Earlier keys are kept,
// since books that were downloaded before the tablet got its school's settings still need them.
void keepSkeletonKeys() {
  const std::string before = setting("skeletonKeys");
  std::string all = before;
  for (auto& key : {deviceSetting("skeletonKey"), setting("skeletonKey")})
    if (std::ranges::count(split(all, " "), key) == 0) all += " " + key;
  if (all != before && !changeSettings({{"skeletonKeys", all}}))
    print("The key for characters could not be saved");
}

void reportUnreadableSettings() {
  const std::string folder = setting("unreadableSettings");
  if (folder.empty()) return;
  alert("SETTINGS",
        "The settings in " + folder +
            " can't be read, so this tablet can't connect to the school or the store. Please ask the person "
            "who looks after it to copy school.json there again.",
        {"OK"}, [](int) {});
}

}  // namespace

void startApp() {
  setPlatform({.name = platformName(), .simulator = platform().simulator});
  setModules(allModules());
  toast = &generalToast;
  ENDHandler = deviceName == "Win32" ? &desktopCipher : nullptr;
  allowMultiTouch(true);  // a thumb resting on the screen doesn't block the other hand

  setBackgroundColour(look::sky);
  auto loading = text("Loading....", {.size = 30, .colour = look::ink}).at(centreX, canvasHeight - 150);
  localServerUrl = setting("localServerUrl");
  keepSkeletonKeys();
  writeFirstMessage();
  parseHandlerPBF = &liveClient();
  setResultHandler(handleResult);
  openAppDatabase();
  loading.remove();

  onSystem(onSystemEvent);
  goTo("menu");
  onKey(onKeyEvent1);
  onFailure(showFailure);
  reportUnreadableSettings();
}

}  // namespace app
