// Measures how long the editor takes to drag one of 200 pictures on a page, and to zoom out to the overview.
#include <algorithm>
#include <filesystem>
#include <sstream>

#include "app/creator/project.h"
#include "app/editor/editor.h"
#include "app/editor/navigation.h"
#include "app/modules.h"
#include "app/toast.h"
#include "benchmarks/support.h"
#include "engine/paint/surface.h"
#include "engine/window/window.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

// Different pictures, as a child takes them from the packs: rotated, mirrored, some translucent.
void fillPage() {
  for (auto pack : {"Animals", "Food", "Places"})
    extractPackage(buildFolder() / "world/web/VYP/packs" / (pack + ".zip"s), documents / "");
  std::vector<std::string> files;
  for (auto& file : std::filesystem::recursive_directory_iterator(*fullPath(documents / "Assets")))
    if (const std::string name = file.path(); name.ends_with(".png") && name.find("@2x") == name.npos)
      files.push_back(name.substr(name.find("Assets/")));
  std::ranges::sort(files);
  frame = {app::editor::singlePage.newPage};
  arr = {{{}}};
  for (int i = 0; i < 200; ++i) {
    app::creator::projectObject element;
    element.object = files[i * 7 % files.size()];
    element.x = 80 + i * 137 % 864;
    element.y = 60 + i * 61 % 440;
    element.frame = frame[0][0][0];
    element.rotation = 15 * (i % 24);
    element.xScale = i % 2 ? 0.6 : -0.6;
    element.yScale = 0.6;
    element.alpha = i % 5 ? 1 : 0.7;
    arr[0][0].push_back(element);
  }
}

void drag() {
  const auto& shown = app::editor::elementViews.back().shown;
  const double x = shown.x(), y = shown.y();
  std::vector<double> moving, painting;
  const double pressing = timeOf([&] { touchEvent(1, Phase::began, x, y); });
  for (int i = 1; i <= 200; ++i) {
    moving.push_back(timeOf([&] {
      touchEvent(1, Phase::moved, x + i, y + i % 50);
      runFrame(16ms);
    }));
    painting.push_back(timeOf([] { screenPixels(); }));
  }
  touchEvent(1, Phase::ended, x, y);
  const double leaving = timeOf([] {
    app::editor::zoomOut();
    paintWindow();
  });
  std::printf("%f %f %f %f\n", pressing, median(moving), median(painting), leaving);
  quit();
}

int edit(const std::string& home) {
  return runApp({.title = "A full page", .start = [=] {
                   setAppFolders(home);
                   setModules(app::allModules());
                   app::toast = &app::generalToast;
                   app::bookType = "Greeting";
                   goTo("creator.work_space_singlepanel");
                   // The page is filled after the overview has opened. So the overview shows the pictures for
                   // the first time when `drag` measures how long zooming out takes.
                   after(500ms, [] {
                     fillPage();
                     app::editor::showFrameEditing();
                   });
                   after(6s, drag);  // by then the pictures are loaded, and nothing else moves
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return edit(argv[1]);
  const std::string home =
      std::filesystem::temp_directory_path() / ("storymint-editor-" + std::to_string(getpid()));
  std::filesystem::create_directories(home + "/documents");
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], home}).output());
  double pressing = 1e9, moving = 1e9, painting = 1e9, leaving = 1e9;
  output >> pressing >> moving >> painting >> leaving;
  std::filesystem::remove_all(home);
  return printTable("A page of 200 pictures", {{"a touch that selects one", pressing, 16, "ms"},
                                               {"a step of dragging it", moving, 2, "ms"},
                                               {"painting the page", painting, 14, "ms"},
                                               {"zooming out, with its first picture", leaving, 33, "ms"}});
}
