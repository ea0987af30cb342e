// Opens every book of a course pack in the preview, and saves pictures of its pages:
// see_course PACK.zip FOLDER
#include <filesystem>
#include <fstream>
#include <iostream>

#include "app/creator/files.h"
#include "app/creator/project_page.h"
#include "app/start.h"
#include "engine/paint/surface.h"
#include "tests/support/inside.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

bool touch(const std::string& picture) {
  for (auto& seen : inside::allObjects()) {
    if (!seen.onScreen || seen.content != picture) continue;
    inside::touch((seen.bounds.left + seen.bounds.right) / 2, (seen.bounds.top + seen.bounds.bottom) / 2);
    return true;
  }
  return false;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return std::cerr << "see_course PACK.zip FOLDER\n", 1;
  const files::path target = argv[2];
  files::create_directories(target);
  const auto home = files::temp_directory_path() / ("storymint-course-" + std::to_string(getpid()));
  files::create_directories(home / "documents");
  files::copy_file(argv[1], home / "documents/pack.zip");

  inside::begin({.folder = home, .script = app::startApp});
  unzip(documents / "pack.zip", documents / "", [](bool) {});
  inside::settle();
  for (auto& entry : files::recursive_directory_iterator(home / "documents")) {
    if (entry.path().filename() != "arr.xml") continue;
    const auto project = entry.path().parent_path();
    goTo("menu");
    inside::settle(1s);
    app::toplevelPath = files::relative(project.parent_path(), home / "documents").string() + "/";
    app::folderName = app::projectName = project.filename();
    app::isSubmit = "false";
    app::creator::book = app::creator::readBookInfo(app::toplevelPath, app::projectName);
    app::creator::openCurrentProject();
    inside::settle(4s);
    touch("creator/next.png");
    for (int page = 1; page < 9; ++page) {
      inside::settle(3500ms);
      std::ofstream(target / (project.filename().string() + std::to_string(page) + ".png"))
          << pngOf(screenPixels(1));
      if (!touch("creator/next.png")) break;
    }
  }
  for (auto& error : inside::takeErrors()) std::cerr << error << "\n";
  files::remove_all(home);
}
