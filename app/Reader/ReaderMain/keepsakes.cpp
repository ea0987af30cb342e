// A book may go and come back, also in a newer version. What the child has made in it outlasts that.
#include <algorithm>
#include <array>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/convertXml.h"
#include "app/databases.h"

namespace app::Reader {
namespace {

const std::string recordings = "recordings", places = "image_data.xml";

Path aside(const Path& folder) { return folder / recordings / places; }

using Place = Json::json_pointer;  // a page, a frame, and a place for a photo there

std::vector<Place> placesIn(const Json& pages) {
  std::vector<Place> all;
  for (std::size_t page = 0; page < pages.size(); ++page)
    for (std::size_t frame = 0; frame < pages[page].size(); ++frame)
      for (std::size_t slot = 0; slot < pages[page][frame].size(); ++slot)
        all.push_back(Place() / page / frame / slot);
  return all;
}

bool hasMoved(const Json& slot, const Json& before) {
  return std::ranges::any_of(std::array{"num", "defaultX", "defaultY"}, [&](auto value) {
    return slot.value(value, Json()) != before.value(value, Json());
  });
}

// Photos stand where they stood. Where a newer version has other places, they take those of the same person.
void fill(Json& pages, const Json& before) {
  auto person = [](const Json& slot) { return slot.value("num", Json()); };
  std::map<Json, std::string> photos;
  for (auto& place : placesIn(before))
    if (const std::string name = textAt(before[place], "name"); name != "nil" && name != "none")
      photos[person(before[place])] = name;
  for (auto& place : placesIn(pages)) {
    Json& slot = pages[place];
    const Json old = before.contains(place) ? before[place] : Json::object();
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
    if (name != recordings && name != places) isGone = removeTree(folder / name) && isGone;
  return isGone;
}

}  // namespace

bool removePages(const std::string& objectId) {
  const auto folder = folderOnDevice(objectId);
  const bool isGone = !folder || removeBook(readerFilesPath / *folder);
  if (isGone) updateDatabase("MyLibrary", "", objectId, "status");
  return isGone;
}

// One that still lies there is from a download that a power cut has ended: the book's own list may be empty.
bool setPhotosAside(const Path& folder) {
  return !fileExists(folder / places) || fileExists(aside(folder)) ||
         copyFile(folder / places, aside(folder));
}

bool bringPhotosBack(const Path& folder) {
  if (!fileExists(aside(folder))) return true;
  Json now = photoPlaces(folder / places).value_or(Json::array());
  fill(now, photoPlaces(aside(folder)).value_or(Json::array()));
  return replaceFiles({{folder / places, selfImageDataXml(now)}, {aside(folder)}});
}

}  // namespace app::Reader
