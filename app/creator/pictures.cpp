#include "app/creator/pictures.h"

#include "app/creator/files.h"

namespace app::creator {

std::set<std::string> ownPictures(const Pages<projectObject>& pages) {
  std::set<std::string> names;
  for (auto& page : pages)
    for (auto& row : page)
      for (auto& element : row)
        if (element.object.starts_with("Project/"))
          names.insert(element.object.substr(element.object.rfind('/') + 1));
  return names;
}

void cleanUpExtraImage() {
  if (projectName.empty() || isOutdated()) return;  // another computer may have added pictures
  // If the child has removed a picture from the book without saving the book, the saved files still need the
  // picture.
  auto saved = loadArrXml(toplevelPath + projectName + "/arr.xml");
  if (!saved) return;
  auto used = ownPictures(arr);
  used.merge(ownPictures(*saved));
  for (auto& file : listFolder(projectFolder()))
    for (auto ending : pictureEndings)
      if (file.ends_with(ending) && !used.contains(file)) {
        removeFile(projectFolder() / file);
        break;
      }
  if (deviceName == "Win32")
    after(100ms, [] {
      for (auto folder : {"Assets", "SpineAnimation"}) removeDecryptedImages(folder);
    });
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

}  // namespace app::creator
