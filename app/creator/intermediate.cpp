#include "app/creator/intermediate.h"

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/user.h"

namespace app::creator {
namespace {

constexpr int music = 1, effects = 2;  // the channels that the creator uses

Sound bgSound;
std::map<std::string, Sound, std::less<>> sounds;
std::vector<Object> pictures;

void makeFolders() {
  const std::string name = user().name();
  for (auto& folder : {"Project"s, "Project/" + name, "Assets/User"s})
    if (!makeFolder(documents / folder)) print("No room for the folder " + folder);
}

}  // namespace

void playMySound(std::string_view name) {
  playingOn(effects).stop();
  if (auto sound = sounds.find(name); sound != sounds.end())
    play(sound->second, {.channel = effects, .volume = 0.5});
}

void loadBgSound() {
  if (!bgSound) bgSound = openStream("creator/slap_happy.mp3");
}

void stopBgSound() {
  playingOn(music).stop();
  bgSound = {};
}

// Those of the open book. Other archives there may be an editor's reviews.
void removeZipFiles() {
  for (auto ending : {".zip", "_print.zip", "_ebook.zip"}) removeFile(documents / (projectName + ending));
}

void removeDecryptedImages(const std::string& folder, Base base) {
  for (auto& name : listFolder(base / folder)) {
    const std::string path = folder + "/" + name;
    if (folderExists(base / path)) {
      if (name != "User") removeDecryptedImages(path, base);
      continue;
    }
    for (auto ending : pictureEndings)
      if (name.ends_with(ending) && fileExists(base / (path + "e"))) removeFile(base / path);
  }
}

Group sky() {
  Group made = group();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).into(made);  // shines through
  picture("creator/bg.jpg").at(centreX, centreY).alpha(0.8).into(made);
  return made;
}

bool saveGradesNFeedback() {
  if (!globalSaveProject()) return false;
  saveGradeNFeedBackToDB(toplevelPath, projectName, book.grade, book.feedback);
  return true;
}

namespace intermediate {

void load() {
  sounds = {{"bookStart", loadSound("creator/book_start.mp3")},
            {"clap", loadSound("creator/clapping.mp3")},
            {"snap", loadSound("creator/snap.mp3")}};
  ext = platform().name == "iPhone OS" && !platform().simulator ? ".aif" : ".wav";
}

void create() {
  makeFolders();
  callingFromItermediate = true;
  pictures = {picture("creator/bg.jpg").at(centreX, centreY),
              picture("creator/load_img.png").at(centreX, canvasHeight - 200)};
  after(100ms, [] {
    if (currentScreen() == "creator.intermediate")
      goTo(toplevelPath == "Review/" ? "creator.reviewer_creator" : "creator.project_page");
  });
}

void exit() {
  for (auto& picture : pictures) picture.remove();
}

}  // namespace intermediate

}  // namespace app::creator
