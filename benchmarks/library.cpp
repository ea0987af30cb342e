// The library with 500 books on the device: the time until its screens are shown, and the frame rate while
// turning pages.
#include <algorithm>
#include <sstream>

#include "app/Reader/ReaderMain.h"
#include "benchmarks/support.h"
#include "engine/window/window.h"

using namespace engine;

namespace {

constexpr int books = 500, rounds = 9;

// Adds books as if they had been downloaded, each with its own cover file.
void fillLibrary() {
  std::filesystem::create_directories(*fullPath(temporary / ""));
  std::vector<std::filesystem::path> covers;
  for (auto& cover : std::filesystem::directory_iterator(buildFolder() / "world/web/VYP/books/icons"))
    covers.push_back(cover.path());
  app::StorymintGlobalDb.runTransaction([&] {
    for (int i = 0; i < books; ++i) {
      const std::string name = "book" + std::to_string(i);
      std::filesystem::copy_file(covers[i % covers.size()], *fullPath(temporary / (name + ".jpg")));
      app::Reader::writeDatabase("MyLibrary",
                                 {.objectId = name,
                                  .title = "The Slow Way to the Sea, Part " + std::to_string(i),
                                  .category = "AnimalTales",
                                  .bookUrl = "books/" + name + ".zip",
                                  .bookIconName = name + ".jpg",
                                  .downloadCount = std::to_string(i * 37 % 100),
                                  .rating = double(i % 50) / 10},
                                 "DOWNLOADED", "true");
    }
    return true;
  });
}

// Simulates a child, in a window and in real time.
struct Child : Stopwatch {
  std::vector<double> homes, shelves, turns;
  double longestFrame = 0;
  int turned = 0;

  double timeOf(const char* screen) {
    sinceLast();
    goTo(screen);
    paintWindow();
    return sinceLast();
  }
  void showScreens() {
    if (int(homes.size()) == rounds) return turn();
    homes.push_back(timeOf("Reader.show_scene"));
    app::Reader::currentTab = "myBooks";
    // Each round opens another page of My books, whose covers haven't been shown yet.
    app::Reader::offset = 8 * int(homes.size());
    shelves.push_back(timeOf("Reader.store_main"));
    after(500ms, [this] { showScreens(); });
  }
  void turn() {
    if (turned > 0) turns.push_back(longestFrame);
    if (turned++ == 20) {
      std::printf("%f %f %f\n", median(homes), median(shelves), median(turns));
      return quit();
    }
    touchEvent(1, Phase::began, 1000, 640);
    touchEvent(1, Phase::ended, 1000, 640);
    after(50ms, [this] { longestFrame = 0; });
    after(900ms, [this] { turn(); });
  }
};

int visit() {
  static Child child;
  return runApp({.title = "The library", .start = [] {
                   if (!startOnNewDevice()) return;
                   fillLibrary();
                   app::course::output = app::wholeLibrary;
                   load("Reader.ReaderMain");
                   everyFrame([] { child.longestFrame = std::max(child.longestFrame, child.sinceLast()); });
                   after(3s, [] { child.showScreens(); });
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return visit();
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], "visit"}).output());
  double home = 1e9, shelf = 1e9, turn = 1e9;
  output >> home >> shelf >> turn;
  // Frames are 16.7 ms apart. If the time between two of them is twice as long, a frame was dropped.
  return printTable("The library with 500 books",
                    {{"until the home screen is shown", home, 30, "ms"},
                     {"until a page of My books is shown", shelf, 30, "ms"},
                     {"the longest time between two frames of a page turn", turn, 33, "ms"}});
}
