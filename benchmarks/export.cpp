// The export of a comic of twenty pages, with animated pictures and characters, as a package for the store.
#include "app/creator/files.h"
#include "app/editor/workspaces.h"
#include "benchmarks/support.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

// Six pictures, a text and a walking crab in each frame.
void fill(const std::vector<std::string>& pictures, int page, int row, const app::creator::projectFrame& in) {
  // Elements 0 to 5 are pictures, 6 is the text and 7 the crab. All frames of a row share the list
  // `arr[page][row]`, so `element.frame` tells which of them an element belongs to.
  for (int i = 0; i < 8; ++i) {
    app::creator::projectObject element;
    element.frame = in;
    element.x = in.frameX + 60 + i * 50;
    element.y = 250 + i * 70 % 300;
    element.xScale = element.yScale = 0.7;
    // The factors give each page and row another first picture: page 1, row 1 starts at 38,
    // wrapped to the number of pictures. The list must not be empty, since the remainder is taken
    // by its size.
    if (i < 6) element.object = pictures[(page * 31 + row * 7 + i) % pictures.size()];
    if (i == 6) {
      element.isText = true;
      element.textstr = "Once there was a crab who walked to the sea.";
    }
    if (i == 7) {
      element.jsonPath = "SpineAnimation/Spine/Crab/skeleton.json";
      element.assetsPath = "SpineAnimation/Spine/Crab/Images";
    }
    // True for elements 3 and 7, so one picture moves and the crab walks.
    if (i % 4 == 3)
      element.effect = {.isAnimated = "true", .effectName = i == 7 ? "walk" : "Move", .endX = 300};
    arr[page][row].push_back(element);
  }
}

void makeBook(const std::string& home) {
  setFolders({.documents = home + "/documents", .temporary = home + "/temporary"});
  // The key has to equal the one that encrypts the skeleton below. The settings lie under the
  // folder that `main` passes on as XDG_CONFIG_HOME.
  if (!openSettings(home + "/config/storymint/settings.json") || !changeSettings({{"skeletonKey", "sea"}}))
    return;
  for (auto pack : {"Animals", "Animation"})
    extractPackage(buildFolder() / "world/web/VYP/packs" / (pack + ".zip"s), documents / "");
  const Path crab = documents / "SpineAnimation/Spine/Crab/skeleton";
  const auto skeleton = readFile(documents / (crab.name + ".json")).value();
  std::vector<std::string> pictures;
  for (auto& file : listFolder(documents / "Assets/Animals/Forest"))
    if (file.find("@2x") == file.npos) pictures.push_back("Assets/Animals/Forest/" + file);

  // `fill` appends to lists that must exist already, so each page gets its two rows here.
  arr.assign(20, {{}, {}});
  frame.assign(20, app::editor::comic.newPage);
  for (int page = 0; page < 20; ++page)
    for (int row : {0, 1})
      for (auto& in : frame[page][row]) fill(pictures, page, row, in);
  app::toplevelPath = "Project/anna/";
  app::projectName = "Long";
  app::creator::book = {.ActualProjectName = "A long way", .penName = "Anna", .bookType = "Comic Book"};
  // The encrypted skeleton goes beside the readable one, under the same name without ".json". The
  // book's files are written only if that succeeded.
  const bool isWritten =
      writeFile(crab, toBase64(encryptDes(skeleton, "sea"))) && app::creator::writeAllFiles();
  if (!isWritten) std::exit(1);
}

}  // namespace

int main() {
  const std::string home =
      std::filesystem::temp_directory_path() / ("storymint-export-" + std::to_string(getpid()));
  makeBook(home);
  setenv("XDG_CONFIG_HOME", (home + "/config").c_str(), 1);
  const std::string book = home + "/documents/Project/anna/Long";
  // Only the exporter is timed, including its start. It inherits the environment variable set
  // above.
  const double time = timeOf([&] { startProgram({buildFolder() / "storymint-export", book}).output(); });
  // This has to be checked before the folder is removed.
  const bool isThere = std::filesystem::exists(book + "/Long-bk.zip");
  std::filesystem::remove_all(home);
  if (!isThere) {
    std::printf("The book was not exported\n");
    return 1;
  }
  return printTable("A comic of twenty pages", {{"its package for the store", time / 1000, 10, "s"}});
}
