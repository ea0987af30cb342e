#include "app/editor/ownPictures.h"

#include "app/creator/files.h"
#include "app/editor/picking.h"
#include "app/look.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::editor {
namespace {

// `name`: a file in the project's folder.
void loadImageFromProjectDir(const std::string& name) {
  const std::string object = "Project/" + name;
  if (selectedRecord()) return replacePicture(object);
  const bool isChild = !usersessiondata.empty() && !user().isTeacher();
  if (isChild || workspace->warnsEverybody)
    toast->show(
        "Note: You won't be able to publish this book to Jubra N Grow Store, as you are using your own "
        "images. However, you can export your book as images to the gallery.",
        10000ms);
  projectObject element;
  element.object = object;
  addElement(element, ElementSource::ownPicture);
}

void tellFailure() {
  toast->show("This picture could not be added. Please try another one, or free some space on this device.",
              5200ms);
}

}  // namespace

void pickFromGallery() {
  if (!hasPictureLibrary()) return alert("Alert", "This device does not have a Image Gallery.", {"OK"});
  auto time = unixTime();
  auto name = [&] { return "img" + std::to_string(time) + ".jpg"; };
  while (fileExists(creator::projectFolder() / name())) ++time;
  // Storing the photo takes a moment. A touch in the meantime could select another picture, which the photo
  // would replace.
  const Object shade = look::shade(0.3).floating();
  choosePhoto(
      creator::projectFolder() / name(),
      [=, name = name(), layer = layers.page](PhotoResult how) {
        shade.remove();
        if (how == PhotoResult::failed) tellFailure();
        if (how == PhotoResult::taken && layer.exists() && whichMode == Mode::onePanel)
          loadImageFromProjectDir(name);
      },
      1024);
}

void copyUserPicture(const std::string& file) {
  const auto bytes = readFile(documents / file);
  if (!bytes) return;
  const std::string name = file.substr(file.rfind('/') + 1);
  const auto dot = std::min(name.rfind('.'), name.size());
  const Path folder = creator::projectFolder();
  std::string free = name;
  for (int number = 2; fileExists(folder / free) && readFile(folder / free) != bytes; ++number)
    free = name.substr(0, dot) + " (" + std::to_string(number) + ")" + name.substr(dot);
  if (!fileExists(folder / free) && !writeFile(folder / free, *bytes)) return tellFailure();
  loadImageFromProjectDir(free);
}

}  // namespace app::editor
