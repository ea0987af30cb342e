// An editor's list of 500 submitted books: the time until it is shown, and the longest time between two
// frames while it scrolls.
#include <algorithm>
#include <sstream>

#include "app/globals.h"
#include "app/results.h"
#include "benchmarks/support.h"
#include "engine/window/window.h"

using namespace engine;

namespace {

constexpr int books = 500, rounds = 9;

// The four states take turns. As 37 and 100 have no common factor, the books spread evenly over
// 100 names, five books each: book 3 belongs to "anna11".
Json submitted() {
  constexpr const char* states[]{"EdDld", "EdProc", "Assgn2Revwr", "RevwrDld"};
  Json all = Json::array();
  for (int i = 0; i < books; ++i)
    all.push_back({{"objectId", "book" + std::to_string(i)},
                   {"title", "The Slow Way to the Sea, Part " + std::to_string(i)},
                   {"username", "anna" + std::to_string(i * 37 % 100)},
                   {"bookXml", "https://x/" + std::to_string(i) + "-Sea.zip"},
                   {"reviewstatus", states[i % 4]}});
  return all;
}

// Simulates an editor, in a window and in real time.
struct Editor : Stopwatch {
  std::vector<double> lists, scrolls;
  double longestFrame = 0;

  void sync() {
    // The list is built before the stopwatch restarts, so the measured time covers the callback
    // and the painting, but not the making of the data.
    const Json found = submitted();
    sinceLast();
    app::onReviewModeEditorCallback(true, "ReviewModequeryNewUploadedBooksByEditor", found);
    paintWindow();
    lists.push_back(sinceLast());
    after(200ms, [this] { fling(); });
  }
  // One round is `sync` followed by `fling`. Clearing the longest frame here, 200 ms after the
  // list was shown, keeps the time for showing it out of the scrolling result.
  void fling() {
    longestFrame = 0;
    touchEvent(1, Phase::began, 500, 640);
    // Twenty steps of 24 units move the finger up from 640 to 160 in about 200 ms. The last step
    // lifts it where it has just arrived.
    every(10ms, 20, [](int step) {
      touchEvent(1, Phase::moved, 500, 640 - 24 * step);
      if (step == 20) touchEvent(1, Phase::ended, 500, 160);
    });
    // The wait is longer than the drag, so frames after the finger has left count too.
    after(1500ms, [this] {
      scrolls.push_back(longestFrame);
      if (int(lists.size()) < rounds) return sync();
      std::printf("%f %f\n", median(lists), median(scrolls));
      quit();
    });
  }
};

int edit() {
  // The callbacks use it long after `start` has returned, so it must live as long as the program.
  static Editor editor;
  return runApp({.title = "The reviews", .start = [] {
                   if (!startOnNewDevice()) return;
                   app::usersessiondata["reviewrole"] = "Editor";
                   goTo("reviewerModeHandler");
                   everyFrame(
                       [] { editor.longestFrame = std::max(editor.longestFrame, editor.sinceLast()); });
                   // Slow frames during this wait don't matter, since `fling` clears them before
                   // it measures.
                   after(3s, [] { editor.sync(); });
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return edit();
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], "edit"}).output());
  // If the started program prints nothing, these values stay and are far above the limits.
  double list = 1e9, scroll = 1e9;
  output >> list >> scroll;
  // Frames are 16.7 ms apart. At twice this time, one was dropped.
  return printTable("500 submitted books",
                    {{"until the list is shown", list, 100, "ms"},
                     {"the longest time between two frames while it scrolls", scroll, 33, "ms"}});
}
