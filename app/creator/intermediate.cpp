#include "app/creator/intermediate.h"

#include "app/creator/shared.h"
#include "app/creator/voices.h"
#include "app/user.h"

namespace app::creator::intermediate {
namespace {

std::vector<Object> pictures;

void makeFolders() {
  const std::string name = user().name();
  for (auto& folder : {"Project"s, "Project/" + name, "Assets/User"s})
    if (!makeFolder(documents / folder)) print("Can't create the folder " + folder);
}

}  // namespace

void load() {
  loadSounds();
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

}  // namespace app::creator::intermediate
