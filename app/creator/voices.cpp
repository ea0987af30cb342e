#include "app/creator/voices.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "app/creator/files.h"

namespace app::creator {
namespace {

// Recordings of deleted pages are kept until the project is saved. Their names begin with this prefix,
// followed by the number that the page has in the saved project. For example, "gone_p3_f1.wav" belongs to
// page 3.
constexpr std::string_view deletedPrefix = "gone_";

struct Voice {
  std::string file;   // its current name
  int page = 0;       // from 0
  std::string frame;  // the rest of the name after the page number, such as "_f1.wav"
  bool isPageDeleted = false;
};

std::vector<Voice> allVoices() {
  std::vector<Voice> voices;
  for (auto& file : listFolder(projectFolder())) {
    // The names of other files can look like those of recordings. For example, the file of a book may be
    // called "p1_fox.xml".
    if (!file.ends_with(".wav") && !file.ends_with(".aif")) continue;
    const bool isPageDeleted = file.starts_with(deletedPrefix);
    const std::string name = isPageDeleted ? file.substr(deletedPrefix.size()) : file;
    int page = 0, frame = 0;
    if (std::sscanf(name.c_str(), "p%d%n_f", &page, &frame) == 1 && name.compare(frame, 2, "_f") == 0)
      voices.push_back({file, page - 1, name.substr(frame), isPageDeleted});
  }
  return voices;
}

std::string nameOf(int page, const std::string& frame) { return "p" + std::to_string(page + 1) + frame; }
std::string nameOf(int page, int slot) { return nameOf(page, "_f" + std::to_string(slot) + ext); }

// For each page, its position when the project was last saved.
using SavedPositions = std::vector<int>;

Path positionsFile() { return projectFolder() / "renames.txt"; }

std::optional<SavedPositions> readPositions() {
  auto text = readFileIfExists(positionsFile());
  if (!text) return std::nullopt;
  SavedPositions positions;
  std::istringstream numbers(*text);
  for (int number; numbers >> number;) positions.push_back(number);
  return positions;
}

std::string toText(const SavedPositions& positions) {
  std::string text;
  for (int page : positions) text += std::to_string(page) + "\n";
  return text;
}

// Returns the changes that rename each recording, or delete it if its new name is empty.
std::vector<Replacement> renamed(const std::vector<std::pair<Voice, std::string>>& names) {
  std::vector<Replacement> files;
  for (auto& [voice, name] : names)
    if (!name.empty() && name != voice.file)
      files.push_back({projectFolder() / name, {}, projectFolder() / voice.file});
  for (auto& [voice, name] : names)
    if (std::ranges::none_of(names, [&](auto& other) { return other.second == voice.file; }))
      files.push_back({projectFolder() / voice.file});
  return files;
}

}  // namespace

bool moveVoices(const std::vector<int>& order) {
  auto saved = readPositions();
  const bool isFirst = !saved;
  auto savedPosition = [&](int page) {
    return isFirst ? page : page < int(saved->size()) ? saved->at(page) : newPage;
  };
  std::vector<std::pair<Voice, std::string>> names;
  for (auto& voice : allVoices()) {
    std::string name;
    auto now = std::ranges::find(order, voice.page);
    // If `isFirst` is true, pages are inserted, deleted or moved for the first time since the last save. Any
    // recording of a deleted page is then older than that save. It isn't needed any more, so the empty name
    // deletes it.
    if (voice.isPageDeleted)
      name = isFirst ? "" : voice.file;
    else if (now != order.end())
      name = nameOf(int(now - order.begin()), voice.frame);
    else if (savedPosition(voice.page) != newPage)
      name = std::string(deletedPrefix) + nameOf(savedPosition(voice.page), voice.frame);
    names.emplace_back(voice, name);
  }
  SavedPositions positions;
  for (int page : order) positions.push_back(page == newPage ? newPage : savedPosition(page));
  auto files = renamed(names);
  files.push_back({positionsFile(), toText(positions)});
  return autosaveWith(files);
}

bool hasVoices(int page) {
  return std::ranges::any_of(allVoices(),
                             [=](auto& voice) { return voice.page == page && !voice.isPageDeleted; });
}

Path voiceFile(int page, int slot) { return projectFolder() / nameOf(page, slot); }

Path savedVoice(int page, int slot) {
  const auto saved = readPositions();
  if (!saved) return voiceFile(page, slot);
  const auto now = std::ranges::find(*saved, page);
  if (now == saved->end()) return projectFolder() / (std::string(deletedPrefix) + nameOf(page, slot));
  return voiceFile(int(now - saved->begin()), slot);
}

void restoreVoices() {
  const auto saved = readPositions();
  std::vector<std::pair<Voice, std::string>> names;
  for (auto& voice : allVoices()) {
    std::string name = voice.file;
    if (voice.isPageDeleted) {
      name = saved ? nameOf(voice.page, voice.frame) : "";
    } else if (saved && voice.page < int(saved->size())) {
      const int before = saved->at(voice.page);
      name = before == newPage ? "" : nameOf(before, voice.frame);
    }
    names.emplace_back(voice, name);
  }
  if (!saved && std::ranges::none_of(names, [](auto& name) { return name.second.empty(); })) return;
  auto files = renamed(names);
  files.push_back({positionsFile()});
  // The autosave is deleted, too, because it has the pages in the order that is being undone.
  for (auto& deletion : autosaveDeletions()) files.push_back(deletion);
  if (!replaceFiles(files)) print("The voices of " + projectName + " could not be restored");
}

std::vector<Replacement> oldVoiceDeletions() {
  std::vector<Replacement> files;
  if (fileExists(positionsFile())) files.push_back({positionsFile()});
  for (auto& voice : allVoices())
    if (voice.isPageDeleted) files.push_back({projectFolder() / voice.file});
  return files;
}

}  // namespace app::creator
