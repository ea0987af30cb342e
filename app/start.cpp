#include "app/start.h"

#include <algorithm>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/answers.h"
#include "app/databases.h"
#include "app/look.h"
#include "app/main.h"
#include "app/modules.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "app/usage.h"
#include "engine/stage/ground.h"

namespace app {
namespace {

// As the system reports it for each build.
std::string platformName() {
  if (deviceName == "Win32") return "Win";
  return deviceName == "Apple" ? "iPhone OS" : "Android";
}

void writeFirstMessage() {
  const Path file = documents / "msgFromUser.txt";
  if (fileExists(file)) return;
  bool written = writeFile(file, messageStamp() + "\r\nFirst time file created on device: " + deviceName +
                                     " in StorymintChildrenBook.\r\n\r\n\r\n");
  if (!written) print("The message file could not be begun");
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

// The app-global record counts how the app is used.
void onSystemEvent(SystemEvent event) {
  if (event == SystemEvent::exit) return closeDatabases();
  if (event == SystemEvent::suspend) {
    if (countUsage()) parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
    return;
  }
  beginUsage();
  if (event == SystemEvent::resume)
    if (auto record = parseHandlerPBF->loadAppGlobalData()) gAppGlobalData = *record;
}

// An error may come back with every frame. Whoever has read it gets some time to leave the page that makes
// it.
void tellFailure(const Failure& failure) {
  static std::map<std::string, Ms> quietUntil;
  const std::string words = failure.message + " \nStackTrace: " + failure.trace;
  if (now() < quietUntil[words]) return;
  quietUntil[words] = Ms::max();
  alert("Alert", words, {"OK"}, [=](int) { quietUntil[words] = now() + 10s; });
}

// Each service has a key of its own for characters. Those that a tablet fetched before it got its school's
// settings stand in its books, and stay as they are.
void keepSkeletonKeys() {
  const std::string before = setting("skeletonKeys");
  std::string all = before;
  for (auto& key : {ownSetting("skeletonKey"), setting("skeletonKey")})
    if (std::ranges::count(split(all, " "), key) == 0) all += " " + key;
  if (all != before && !changeSettings({{"skeletonKeys", all}})) print("The key for characters is not kept");
}

void tellUnreadableSettings() {
  const std::string folder = setting("unreadableSettings");
  if (folder.empty()) return;
  alert("SETTINGS",
        "The settings in " + folder +
            " can't be read, so this tablet finds no school and no store. Whoever looks after it can copy "
            "school.json there again.",
        {"OK"}, [](int) {});
}

}  // namespace

void startApp() {
  setPlatform({.name = platformName(), .simulator = platform().simulator});
  setModules(allModules());
  toast = &generalToast;
  ENDHandler = deviceName == "Win32" ? &desktopCipher : nullptr;
  allowManyFingers(true);  // a thumb that rests on the glass doesn't keep the other hand from anything

  setGroundColour(look::sky);
  auto loading = text("Loading....", {.size = 30, .colour = look::ink}).at(centreX, canvasHeight - 150);
  localServerUrl = setting("localServerUrl");
  keepSkeletonKeys();
  writeFirstMessage();
  parseHandlerPBF = &liveClient();
  setResults(answer);
  openAppDatabase();
  loading.remove();

  onSystem(onSystemEvent);
  goTo("menu");
  onKey(onKeyEvent1);
  onFailure(tellFailure);
  tellUnreadableSettings();
}

}  // namespace app
