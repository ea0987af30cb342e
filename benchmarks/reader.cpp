// A book of twenty pages: the time until its cover is shown, and the frame rate while turning pages and
// zooming.
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "app/globals.h"
#include "app/modules.h"
#include "app/toast.h"
#include "benchmarks/support.h"
#include "engine/paint/surface.h"
#include "engine/window/window.h"

using namespace engine;

namespace {

constexpr int pages = 20;

void tap(double x, double y) {
  touchEvent(1, Phase::began, x, y);
  touchEvent(1, Phase::ended, x, y);
}

// Repeats the pages of one of our books, and adds a frame with several kinds of animations.
void makeBook() {
  extractPackage(buildFolder() / "world/web/VYP/books/The_Slow_Way_to_the_Sea.zip", caches / "");
  const Path book = caches / app::folderName;
  std::string frames = "<b>", contents = "<b>";
  for (int page = 1; page <= pages; ++page) {
    frames += R"(<p><f x="10" y="10" w="497" h="497"/></p>)";
    for (auto ending : {".jpg", "@2x.jpg"})
      if (page > 8)
        copyFile(book / ("pages/page" + std::to_string(page % 8 + 1) + ending),
                 book / ("pages/page" + std::to_string(page) + ending));
  }
  for (int page = 1; page < pages - 1; ++page) contents += "<p/>";
  contents += "<p><f><s>";
  for (int word = 0; word < 40; ++word)
    contents += "<w x='" + std::to_string(200 + word * 15) + "' y='50' start='" + std::to_string(word * 300) +
                "' end='" + std::to_string(word * 300 + 250) + "'/>";
  auto character = [](const char* name, const char* animation, int x) {
    return "<Animation animIndex='1' onStart='true' jsonPath='spine_example/"s + name +
           "/skeleton.json' assetsPath='spine_example/" + name + "/Images' animation='" + animation +
           "' startX='" + std::to_string(x) + "' startY='600' endX='512' endY='600' transitTime='9000'/>";
  };
  contents +=
      "<snd sndname='sounds/p1_f1.mp3'><e effectType='page' effectName='leafFall' pngName='leaf' pngNum='1' "
      "xMin='170' xMax='850' "
      "yMin='100' yMax='600'/><e effectType='page' effectName='fire' x='400' y='500'/><e effectType='page' "
      "effectName='Animation'>" +
      character("snail", "crawl", 200) + character("crab", "walk", 800) + "</e></snd></s></f></p></b>";
  Object leaf = circle(20).at(centreX, centreY);
  bool written = savePicture(leaf, book / "effects/leaf1.png") &&
                 writeFile(book / "coordinates.xml", frames + "</b>") &&
                 writeFile(book / "output.xml", contents);
  leaf.remove();
  if (!written) throw std::runtime_error("no book");
}

// Simulates a child, in a window and in real time. Whenever the child turns a page or zooms in, measures the
// longest time between two frames. Prints the time until the cover is shown, the median for the page turns,
// the median for the zooms, and the painting time of the page with the animations.
struct Child : Stopwatch {
  std::vector<double> turns, zooms;
  double cover = 0, longestFrame = 0;
  int step = 0;

  void next() {
    const double slowest = std::exchange(longestFrame, 0);
    constexpr int stepsPerPage = 3;  // turn, zoom in, zoom out
    if (step > 0 && step % stepsPerPage == 1) turns.push_back(slowest);
    if (step > 0 && step % stepsPerPage == 2) zooms.push_back(slowest);
    if (step == stepsPerPage * (pages - 1)) return measurePainting();
    if (step++ % stepsPerPage == 0)
      tap(1000, 600);
    else {
      tap(300, 200);
      tap(300, 200);
    }
    after(700ms, [this] { next(); });
  }
  void measurePainting() {
    tap(300, 200);
    tap(300, 200);
    after(3s, [this] {
      const double painting = medianTime(100, [] { screenPixels(); });
      std::printf("%f %f %f %f\n", cover, median(turns), median(zooms), painting);
      quit();
    });
  }
};

int read(const std::string& home) {
  static Child child;
  return runApp({.title = "A book", .start = [=] {
                   setAppFolders(home);
                   setModules(app::allModules());
                   app::toast = &app::generalToast;
                   app::folderName = "The_Slow_Way_to_the_Sea";
                   app::bookType = "TextEffect";
                   makeBook();
                   after(1s, [] {
                     child.sinceLast();
                     goTo("Reader.simple_reader");
                     paintWindow();
                     child.cover = child.sinceLast();
                     everyFrame([] { child.longestFrame = std::max(child.longestFrame, child.sinceLast()); });
                     after(1s, [] { child.next(); });
                   });
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return read(argv[1]);
  const std::string home =
      std::filesystem::temp_directory_path() / ("storymint-reader-" + std::to_string(getpid()));
  std::filesystem::create_directories(home);
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], home}).output());
  double cover = 1e9, turn = 1e9, zoom = 1e9, painting = 1e9;
  output >> cover >> turn >> zoom >> painting;
  std::filesystem::remove_all(home);
  // Frames are 16.7 ms apart. At twice this time, one was dropped.
  return printTable("A book of twenty pages",
                    {{"until its cover is shown", cover, 100, "ms"},
                     {"the longest time between two frames of a page turn", turn, 33, "ms"},
                     {"the same of a zoom", zoom, 33, "ms"},
                     {"painting leaves, fire, two characters and the marker", painting, 6, "ms"}});
}
