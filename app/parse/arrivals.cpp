#include "app/parse/arrivals.h"

#include <algorithm>

namespace app {

static bool isPicture(std::string name) {
  for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".jpeg");
}

bool takeProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                 const std::string& name) {
  for (auto& file : listFolder(unpacked)) {
    bool belongs = file == "arr.xml" || file == "frame.xml" || isPicture(file);
    if (belongs && !copyFile(unpacked / file, into / file)) return false;
  }
  for (auto& book : names)
    if (fileExists(unpacked / (book + ".xml")))
      return copyFile(unpacked / (book + ".xml"), into / (name + ".xml"));
  return true;
}

// What a pack brings replaces what it brought before. But an activity that is there already may hold the
// child's work, so it stays. By "arr.xml" one knows an activity, and by "content_org.xml" a pack, so these
// come last: whatever ends the app on the way, the next time goes on from there.
bool takePack(const Path& unpacked, const Path& into) {
  auto names = listFolder(unpacked);
  std::ranges::stable_partition(names,
                                [](auto& name) { return name != "arr.xml" && name != contentorgfilename; });
  return !names.empty() && std::ranges::all_of(names, [&](auto& name) {
    if (!folderExists(unpacked / name)) return copyFile(unpacked / name, into / name);
    return fileExists(into / name / "arr.xml") || listFolder(unpacked / name).empty() ||
           takePack(unpacked / name, into / name);
  });
}

}  // namespace app
