#include "app/parse/arrivals.h"

#include <algorithm>

namespace app {
namespace {

const Path arrivals = temporary / "arrivals";

bool isPicture(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".jpeg");
}

}  // namespace

Arrivals::Arrivals() : folder(arrivals / randomText(12)) {
  // What an app leaves there that was ended on the way.
  static const bool cleared = removeTree(arrivals);
  static_cast<void>(cleared);
}

bool takeProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                 const std::string& name) {
  if (!makeFolder(into)) return false;
  for (auto& file : listFolder(unpacked)) {
    bool belongs = file == "arr.xml" || file == "frame.xml" || isPicture(file);
    if (belongs && !renamePath(unpacked / file, into / file)) return false;
  }
  for (auto& book : names)
    if (fileExists(unpacked / (book + ".xml")))
      return renamePath(unpacked / (book + ".xml"), into / (name + ".xml"));
  return true;
}

// What a pack brings replaces what it brought before. But a project that is there already may hold the
// child's own work, so it stays. The description, by which one knows a pack, comes last: whatever ends the
// app on the way, the pack is fetched again.
bool takePack(const Path& unpacked, const Path& into) {
  if (!folderExists(into)) return renamePath(unpacked, into);
  auto names = listFolder(unpacked);
  std::ranges::stable_partition(names, [](auto& name) { return name != contentorgfilename; });
  return std::ranges::all_of(names, [&](auto& name) {
    const Path from = unpacked / name, to = into / name;
    if (!folderExists(from) || !folderExists(to)) return renamePath(from, to);
    return fileExists(to / "arr.xml") || takePack(from, to);
  });
}

}  // namespace app
