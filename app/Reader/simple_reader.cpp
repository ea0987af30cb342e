#include "app/Reader/simple_reader.h"

#include <algorithm>

#include "app/Reader/iBookEffects.h"
#include "app/Reader/offer.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/Reader/sky.h"
#include "app/dialogs.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

constexpr BookKind toldBooks[] = {{.type = "TextEffect"},
                                  {.type = "Toddler", .opens = Opens::onFirstPage},
                                  {.type = "AutoPlayBooks", .opens = Opens::always, .turnsItself = true},
                                  {.type = "MyFaceBooks", .opens = Opens::always, .hasPhotos = true}};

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
  const auto told = std::ranges::find(toldBooks, bookType, &BookKind::type);
  if (told != std::end(toldBooks)) book.narration = convertOutputXmlToArray("output");
  if (book.narration) book.kind = *told;  // a damaged book can still be leafed through
  bookType = book.kind.type;
  if (book.kind.hasPhotos) userImageData = convertXmlToSelfImageDataArray("image_data").value_or(nullptr);

  if (platform().name == "iPhone OS" && !platform().simulator) book.voiceEnding = ".aif";
  if (!fileExists(bookFile(isOffline ? "pages/page0.jpge" : "pages/page0.jpg"))) book.pictureEnding = ".png";
}

}  // namespace

void create() {
  closeReaderFromRatingPage = [] { goTo("Reader.store_main"); };
  screen.begin();
  screen.listenToKeys(hear);
  screen.listeners.push_back(onSystem([](SystemEvent event) {
    if (event == SystemEvent::exit) stopEffects();  // what an author has noted is written then
  }));
  readBook();
  createDirectory("recordings", folderName, readerFilesPath);
  buildNarration();
  if (book.frames.empty()) {
    screen.add(sky());
    buildHomeButton();
    toast->show("This book can't be opened. Please download it again.", 4000ms);
    return;
  }
  buildPages();
  buildControls();
  refreshControls();
}

void exit() {
  if (registration) registration->removeRatingPage();
  leaving.cancel();
  autoAdvance.cancel();
  releaseBackgroundLoop();
  stopEffects();
  iBookEffects::stopCalledEffects();
  stopOwnVoice();
  releaseNarration();
  forgetPages();
  if (book.kind.hasPhotos) keepPhotos();
  screen.end();
  showAd();
}

}  // namespace app::Reader::simple_reader
