// Preserves a child's recordings and photos when a book is deleted, downloaded again or replaced by a newer
// version.
#include <algorithm>
#include <array>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/convertXml.h"

namespace app::Reader {
namespace {

const std::string recordings = "recordings", photoList = "image_data.xml";

Path backupOf(const Path& folder) { return folder / recordings / photoList; }

using SlotPath = Json::json_pointer;  // the indexes of a page, a frame and a photo slot

std::vector<SlotPath> slotPaths(const Json& pages) {
  std::vector<SlotPath> all;
  for (std::size_t page = 0; page < pages.size(); ++page)
    for (std::size_t frame = 0; frame < pages[page].size(); ++frame)
      for (std::size_t slot = 0; slot < pages[page][frame].size(); ++slot)
        all.push_back(SlotPath() / page / frame / slot);
  return all;
}

bool hasMoved(const Json& slot, const Json& before) {
  return std::ranges::any_of(std::array{"num", "defaultX", "defaultY"}, [&](auto value) {
    return slot.value(value, Json()) != before.value(value, Json());
  });
}

// Puts photos back into their slots. Slots that have changed in a newer version get a photo of the same
// person.
void mergePhotos(Json& pages, const Json& before) {
  auto person = [](const Json& slot) { return slot.value("num", Json()); };
  std::map<Json, std::string> photos;
  for (auto& path : slotPaths(before))
    if (const std::string name = textAt(before[path], "name"); name != "nil" && name != "none")
      photos[person(before[path])] = name;
  for (auto& path : slotPaths(pages)) {
    Json& slot = pages[path];
    const Json old = before.contains(path) ? before[path] : Json::object();
    if (hasMoved(slot, old)) {
      if (photos.contains(person(slot))) slot["name"] = photos[person(slot)];
      continue;
    }
    for (auto value : {"name", "x", "y", "xScale", "yScale"})
      if (old.contains(value)) slot[value] = old[value];
  }
}

bool removeBook(const Path& folder) {
  if (!folderExists(folder)) return true;
  if (listFolder(folder / recordings).empty()) return removeTree(folder);
  bool isGone = true;
  for (auto& name : listFolder(folder))
    if (name != recordings && name != photoList) isGone = removeTree(folder / name) && isGone;
  return isGone;
}

}  // namespace

bool removePages(const std::string& objectId) {
  const auto folder = folderOnDevice(objectId);
  const bool isGone = !folder || removeBook(readerFilesPath / *folder);
  if (isGone) setBookStatus(objectId, "");
  return isGone;
}

// An existing backup is kept. It is from a download that was interrupted, for example by a power failure, and
// the book's current list may have lost the photos.
bool backUpPhotoList(const Path& folder) {
  return !fileExists(folder / photoList) || fileExists(backupOf(folder)) ||
         copyFile(folder / photoList, backupOf(folder));
}

bool restorePhotoList(const Path& folder) {
  if (!fileExists(backupOf(folder))) return true;
  Json now = readPhotoSlots(folder / photoList).value_or(Json::array());
  mergePhotos(now, readPhotoSlots(backupOf(folder)).value_or(Json::array()));
  return replaceFiles({{folder / photoList, selfImageDataXml(now)}, {backupOf(folder)}});
}

}  // namespace app::Reader
