#include "app/Reader/simple_reader.h"

#include <algorithm>

#include "app/Reader/iBookEffects.h"
#include "app/Reader/recommendation.h"
#include "app/Reader/screen_background.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

constexpr BookKind narratedKinds[] = {
    {.type = "TextEffect"},
    {.type = "Toddler", .autoOpen = AutoOpen::onFirstPage},
    {.type = "AutoPlayBooks", .autoOpen = AutoOpen::always, .isAutoPlay = true},
    {.type = "MyFaceBooks", .autoOpen = AutoOpen::always, .hasPhotos = true}};

bool handleKey(const Key& key) {
  if (!key.down || isInputPaused()) return false;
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
  pauseInput();
  return true;
}

void readBook() {
  book = {};
  userImageData = nullptr;
  book.frames = convertXmlToArray("coordinates").value_or(FramesByPage<FrameRectangle>());
  const auto narratedKind = std::ranges::find(narratedKinds, bookType, &BookKind::type);
  if (narratedKind != std::end(narratedKinds)) book.narration = convertOutputXmlToArray("output");
  // If the narration can't be read, the book opens as one without narration, so the child can turn its pages.
  if (book.narration) book.kind = *narratedKind;
  bookType = book.kind.type;
  if (book.kind.hasPhotos) userImageData = convertXmlToSelfImageDataArray("image_data").value_or(nullptr);

  if (platform().name == "iPhone OS" && !platform().simulator) book.voiceExtension = ".aif";
  if (!fileExists(bookFile(isOffline ? "pages/page0.jpge" : "pages/page0.jpg")))
    book.pictureExtension = ".png";
}

}  // namespace

void create() {
  closeReaderFromRatingPage = [] { goTo("Reader.store_main"); };
  screen.begin();
  screen.listenToKeys(handleKey);
  // Some effects are tools for the authors of books. They save their data when they are stopped, so they are
  // also stopped when the app ends.
  screen.listeners.push_back(onSystem([](SystemEvent event) {
    if (event == SystemEvent::exit) stopEffects();
  }));
  readBook();
  createDirectory("recordings", folderName, readerFilesPath);
  buildNarration();
  if (book.frames.empty()) {
    screen.add(screenBackground());
    buildHomeButton();
    toast->show("This book can't be opened. Please download it again.", 4000ms);
    return;
  }
  buildPages();
  buildControls();
  bringCurtainsToFront();
  refreshControls();
}

void exit() {
  if (registration) registration->removeRatingPage();
  leaveTimer.cancel();
  autoAdvance.cancel();
  releaseBackgroundLoop();
  stopEffects();
  iBookEffects::stopCalledEffects();
  stopOwnVoice();
  releaseNarration();
  releasePages();
  if (book.kind.hasPhotos) savePhotos();
  screen.end();
  showAd();
}

}  // namespace app::Reader::simple_reader
