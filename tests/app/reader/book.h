// For tests of the reader. `Reading` is an app that has opened a small book:
//   Reading app({{"coordinates.xml", square}, {"output.xml", story}});
//   app.openFrame();
// A page without a picture is a white square.
#pragma once

#include "app/dialogs.h"
#include "app/start.h"
#include "tests/app/sounds.h"
#include "tests/app/stub_screens.h"
#include "tests/support/app.h"

using Package = std::map<std::string, engine::Bytes>;

struct ReadingOptions {
  std::string kind = "TextEffect", device = "Android";
  bool fromLibrary = false, offline = false;
  std::string folder{};  // the folder of another test app, to continue with its files
};

// Opens the book. Empty screens replace the screens that open when the book is closed.
inline void openBook(const Package& files, const ReadingOptions& how) {
  for (auto& [name, bytes] : files)
    if (!engine::writeFile(engine::caches / ("Tales/" + name), bytes))
      throw std::runtime_error("not written");
  app::startApp();
  stubScreens({"Reader.store_main", "topic_contents_layout"});
  app::folderName = "Tales";
  app::bookType = how.kind;
  app::bookObjectId = "tales";
  app::course::output = how.fromLibrary ? app::wholeLibrary : "";
  engine::goTo("Reader.simple_reader");
}

struct Reading : App {
  explicit Reading(const Package& files, const ReadingOptions& how = {})
      : App({.script = [=] { openBook(files, how); },
             .beforeStart =
                 [=] {
                   app::deviceName = how.device;
                   app::isOffline = how.offline;
                   engine::useFakeMicrophone(true);
                 },
             .folder = how.folder}) {}

  void turn(int pages = 1) {  // with taps on the edge of the screen
    for (int i = 0; i < std::abs(pages); ++i) {
      touch(pages > 0 ? 1000 : 20, 600);
      advance(engine::Ms(400));
    }
  }
  void doubleTap(double x = 512, double y = 342) {
    touch(x, y);
    touch(x, y);
  }
  void openFrame(double x = 512, double y = 342) {  // of the first page
    turn();
    doubleTap(x, y);
    advance(engine::Ms(1));  // narration and effects have started
  }
  std::pair<int, int> opening() {  // the left and right edges of the opening between the curtains
    std::pair<int, int> edges;
    for (auto& object : findAll("curtain")) {
      if (std::abs(object.x - object.bounds.right) < 1) edges.first = int(std::lround(object.x));
      if (std::abs(object.x - object.bounds.left) < 1) edges.second = int(std::lround(object.x));
    }
    return edges;
  }
  std::string page() { return find("pageNum").onScreen ? find("pageNum").content : "closed"; }
  // Returns the texts of all visible toasts. First waits until a new toast has faded in.
  Texts shownToasts() {
    advance(engine::Ms(200));
    return toasts();
  }
  Texts sounds() { return soundsIn(*this); }
};

// Returns a PNG picture of one pixel.
inline engine::Bytes dot() {
  return *engine::fromBase64(
      "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==");
}

// Returns a silent sound of this length.
inline engine::Bytes wav(int milliseconds) {
  constexpr int rate = 8000;
  auto number = [](unsigned value, int size) {
    engine::Bytes bytes;
    for (int i = 0; i < size; ++i) bytes += char(value >> (8 * i));
    return bytes;
  };
  unsigned length = rate * milliseconds / 1000;
  return "RIFF" + number(36 + length, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
         number(rate, 4) + number(rate, 4) + number(1, 2) + number(8, 2) + "data" + number(length, 4) +
         engine::Bytes(length, char(128));
}

// The coordinates of a book with one page, which consists of one square frame.
inline const std::string oneSquareFrame = R"(<b><p><f x="10" y="10" w="1004" h="1004"/></p></b>)";
