#include "app/Reader/simple_reader.h"

#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"
#include "app/main.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::Reader::simple_reader {
namespace {

Listener keys;
Timer keysCome;

bool hear(const Key& key) {
  if (!key.down || !takesInput()) return false;
  if (key.name == "escape" || key.name == "home") {
    leaveByKey();
    return true;
  }
  if (key.name == "left") {
    previousStep();
  } else if (key.name == "right") {
    if (!nextStep())
      toast->show("This is the last page of the book. Please touch home button to goto main menu", 3000ms);
  } else {
    return false;
  }
  takeInput(false);
  return true;
}

void readBook() {
  book = {};
  userImageData = nullptr;
  book.frames = convertXmlToArray("coordinates").value_or(FramesByPage<FrameRectangle>());
  for (auto told : {"TextEffect", "Toddler", "AutoPlayBooks", "MyFaceBooks"})
    if (bookType == told) book.narration = convertOutputXmlToArray("output");
  if (!book.narration) bookType = "Text";  // a damaged book can still be leafed through
  if (bookType == "MyFaceBooks")
    userImageData = convertXmlToSelfImageDataArray("image_data").value_or(nullptr);

  if (platform().name == "iPhone OS" && !platform().simulator) book.voiceEnding = ".aif";
  if (!fileExists(bookFile(isOffline ? "pages/page0.jpge" : "pages/page0.jpg"))) book.pictureEnding = ".png";
}

}  // namespace

void create() {
  allowManyFingers(true);  // a thumb that rests on the glass doesn't keep the other hand from reading
  closeReaderFromRatingPage = [] { goTo("Reader.store_main"); };
  if (deviceName == "Win32") keysCome = after(200ms, [] { keys = onKey(hear); });
  readBook();
  createDirectory("recordings", folderName, readerFilesPath);
  buildNarration();
  if (book.frames.empty()) {
    buildHomeButton();
    toast->show("This book can't be opened. Please download it again.", 4000ms);
    return;
  }
  buildPages();
  buildControls();
  refreshControls();
}

void exit() {
  keysCome.cancel();
  keys.remove();
  if (registration) registration->removeRatingPage();
  leaving.cancel();
  autoAdvance.cancel();
  releaseBackgroundLoop();
  stopEffects();
  iBookEffects::stopCalledEffects();
  stopOwnVoice();
  releaseNarration();
  forgetPages();
  if (bookType == "MyFaceBooks") keepPhotos();
  for (auto& object : std::exchange(parts, {})) object.remove();
  showAd();
}

}  // namespace app::Reader::simple_reader
