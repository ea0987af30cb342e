// A course with two pages of topics: the time until it is shown, and the longest time between two frames
// while its pages are turned.
#include <algorithm>
#include <sstream>

#include "app/globals.h"
#include "benchmarks/support.h"
#include "engine/window/window.h"

using namespace engine;

namespace {

constexpr int turns = 8;

// Simulates a child, in a window and in real time.
struct Child : Stopwatch {
  double opened = 0, longestFrame = 0;
  int turned = 0;

  void open() {
    app::classCode = "workshop";
    sinceLast();
    goTo("topics_layout");
    paintWindow();
    opened = sinceLast();
    after(1s, [this] {
      longestFrame = 0;
      turn();
    });
  }
  void turn() {
    if (turned == turns) {
      std::printf("%f %f\n", opened, longestFrame);
      return quit();
    }
    const double x = turned++ % 2 == 0 ? 980 : 40;
    touchEvent(1, Phase::began, x, 644);
    touchEvent(1, Phase::ended, x, 644);
    after(1700ms, [this] { turn(); });
  }
};

int visit() {
  static Child child;
  return runApp({.title = "A course", .start = [] {
                   if (!startOnNewDevice()) return;
                   std::filesystem::copy_file(
                       buildFolder() / "world/web/VYP/tallowin/co/comic_workshop/content_org.zip",
                       *fullPath(documents / "course.zip"));
                   unzip(documents / "course.zip", documents / "", [](bool isError) {
                     if (isError || !renamePath(documents / "content_org", documents / "_workshop"))
                       return quit();
                     everyFrame([] { child.longestFrame = std::max(child.longestFrame, child.sinceLast()); });
                     after(2s, [] { child.open(); });
                   });
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return visit();
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], "visit"}).output());
  double opened = 1e9, turn = 1e9;
  output >> opened >> turn;
  // Frames are 16.7 ms apart. At twice this time, one was dropped.
  return printTable("A course with ten topics",
                    {{"until its topics are shown", opened, 100, "ms"},
                     {"the longest time between two frames of a page turn", turn, 33, "ms"}});
}
