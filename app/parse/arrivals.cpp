#include "app/parse/arrivals.h"

#include <algorithm>

#include "app/creator/files.h"
#include "app/creator/xml.h"

namespace app {
namespace {
const Path arrivals = temporary / "arrivals";
}  // namespace

bool hasPictureName(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".jpeg");
}

Arrivals::Arrivals() : folder(arrivals / randomText(12)) {
  // What an app leaves there that was ended on the way.
  [[maybe_unused]] static const bool isCleared = removeTree(arrivals);
}

// The archive takes its place only when it is whole: by it one knows that a book was saved.
static cloud::Chain pack(Path folder, Path archive, std::function<bool(const std::string&)> belongs,
                         std::function<void(bool)> done) {
  removeFile(archive);
  Arrivals arrivals;
  const Path whole = arrivals / "project.zip";
  bool isWhole = true;
  for (auto& file : listFolder(folder)) {
    if (!isWhole || !belongs(file)) continue;
    Path plain = folder / file;
    if (ENDHandler && file.ends_with(".xml")) {  // enciphered, which no other device could read
      plain = arrivals / file;
      isWhole = writeFile(plain, creator::loadXmlText((folder / file).name, folder.base).value_or(""));
    }
    if (isWhole) isWhole = co_await cloud::packed(whole, plain, file);
  }
  isWhole = isWhole && fileExists(whole) && renamePath(whole, archive);
  post([=] { done(isWhole); });  // later than the call, also for an empty folder
}

cloud::Awaited<bool> packProject(Path folder, Path archive,
                                 std::function<bool(const std::string& file)> belongs) {
  return cloud::Awaited<bool>([=](auto done) { pack(folder, archive, belongs, done); });
}

bool takeProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                 const std::string& name, const std::vector<Replacement>& more) {
  // What somebody made of the version before would come back over this one.
  std::vector<Replacement> files = creator::withoutUnsaved(into, name);
  files.insert(files.end(), more.begin(), more.end());
  for (auto& file : listFolder(unpacked))
    if (file == "arr.xml" || file == "frame.xml" || hasPictureName(file))
      files.push_back({.file = into / file, .from = unpacked / file});
  auto book = std::ranges::find_if(names, [&](auto& name) { return fileExists(unpacked / (name + ".xml")); });
  if (book != names.end())
    files.push_back({.file = into / (name + ".xml"), .from = unpacked / (*book + ".xml")});
  return makeFolder(into) && replaceFiles(files);
}

// What a pack brings replaces what it brought before. But a project that is there already may hold the
// child's own work, so it stays. The description, by which one knows a pack, comes last: whatever ends the
// app on the way, the pack is fetched again.
bool takePack(const Path& unpacked, const Path& into) {
  if (!folderExists(unpacked) || !folderExists(into)) return renamePath(unpacked, into);
  auto names = listFolder(unpacked);
  std::ranges::stable_partition(names, [](auto& name) { return name != contentorgfilename; });
  return std::ranges::all_of(names, [&](auto& name) {
    const Path from = unpacked / name, to = into / name;
    if (!folderExists(from) || !folderExists(to)) return renamePath(from, to);
    return fileExists(to / "arr.xml") || takePack(from, to);
  });
}

}  // namespace app
