#include "app/creator/voices.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "app/creator/files.h"

namespace app::creator {
namespace {

// Of a page that has gone, under the number that it had when the project was saved.
constexpr std::string_view gone = "gone_";

struct Voice {
  std::string file;   // as it lies there
  int page = 0;       // from 0
  std::string frame;  // "_f1.wav"
  bool isGone = false;
};

std::vector<Voice> allVoices() {
  std::vector<Voice> voices;
  for (auto& file : listFolder(projectFolder())) {
    if (!file.ends_with(".wav") && !file.ends_with(".aif")) continue;  // a book may be called "p1_fox"
    const bool isGone = file.starts_with(gone);
    const std::string name = isGone ? file.substr(gone.size()) : file;
    int page = 0, frame = 0;
    if (std::sscanf(name.c_str(), "p%d%n_f", &page, &frame) == 1 && name.compare(frame, 2, "_f") == 0)
      voices.push_back({file, page - 1, name.substr(frame), isGone});
  }
  return voices;
}

std::string nameOf(int page, const std::string& frame) { return "p" + std::to_string(page + 1) + frame; }
std::string nameOf(int page, int slot) { return nameOf(page, "_f" + std::to_string(slot) + ext); }

// For each page the place that it had when the project was last saved.
using Note = std::vector<int>;

Path noteFile() { return projectFolder() / "renames.txt"; }

std::optional<Note> readNote() {
  auto text = fileExists(noteFile()) ? readFile(noteFile()) : std::nullopt;
  if (!text) return std::nullopt;
  Note note;
  std::istringstream numbers(*text);
  for (int number; numbers >> number;) note.push_back(number);
  return note;
}

std::string written(const Note& note) {
  std::string text;
  for (int page : note) text += std::to_string(page) + "\n";
  return text;
}

// Gives each voice its new name, or none, all at once, and with them `files`.
bool rename(const std::vector<std::pair<Voice, std::string>>& names, std::vector<Replacement> files) {
  for (auto& [voice, name] : names)
    if (!name.empty() && name != voice.file)
      files.push_back({projectFolder() / name, {}, projectFolder() / voice.file});
  for (auto& [voice, name] : names)
    if (std::ranges::none_of(names, [&](auto& other) { return other.second == voice.file; }))
      files.push_back({projectFolder() / voice.file});
  return replaceFiles(files);
}

}  // namespace

bool moveVoices(const std::vector<int>& order) {
  auto saved = readNote();
  const bool isFirst = !saved;
  auto savedPlace = [&](int page) {
    return isFirst ? page : page < int(saved->size()) ? saved->at(page) : newPage;
  };
  std::vector<std::pair<Voice, std::string>> names;
  for (auto& voice : allVoices()) {
    std::string name;
    auto now = std::ranges::find(order, voice.page);
    if (voice.isGone)
      name = isFirst ? "" : voice.file;  // left over from before the project was saved
    else if (now != order.end())
      name = nameOf(int(now - order.begin()), voice.frame);
    else if (savedPlace(voice.page) != newPage)
      name = std::string(gone) + nameOf(savedPlace(voice.page), voice.frame);
    names.emplace_back(voice, name);
  }
  Note note;
  for (int page : order) note.push_back(page == newPage ? newPage : savedPlace(page));
  auto files = asUnsaved();
  files.push_back({noteFile(), written(note)});
  return rename(names, std::move(files));
}

bool hasVoices(int page) {
  return std::ranges::any_of(allVoices(), [=](auto& voice) { return voice.page == page && !voice.isGone; });
}

Path voiceFile(int page, int slot) { return projectFolder() / nameOf(page, slot); }

Path savedVoice(int page, int slot) {
  const auto saved = readNote();
  if (!saved) return voiceFile(page, slot);
  const auto now = std::ranges::find(*saved, page);
  if (now == saved->end()) return projectFolder() / (std::string(gone) + nameOf(page, slot));
  return voiceFile(int(now - saved->begin()), slot);
}

void takeVoicesBack() {
  const auto saved = readNote();
  std::vector<std::pair<Voice, std::string>> names;
  for (auto& voice : allVoices()) {
    std::string name = voice.file;
    if (voice.isGone) {
      name = saved ? nameOf(voice.page, voice.frame) : "";
    } else if (saved && voice.page < int(saved->size())) {
      const int before = saved->at(voice.page);
      name = before == newPage ? "" : nameOf(before, voice.frame);
    }
    names.emplace_back(voice, name);
  }
  if (!saved && std::ranges::none_of(names, [](auto& name) { return name.second.empty(); })) return;
  auto files = withoutUnsaved();  // it knows the pages in their new order
  files.push_back({noteFile()});
  if (!rename(names, std::move(files))) print("The voices of " + projectName + " could not be put back");
}

std::vector<Replacement> withoutOldVoices() {
  std::vector<Replacement> files;
  if (fileExists(noteFile())) files.push_back({noteFile()});
  for (auto& voice : allVoices())
    if (voice.isGone) files.push_back({projectFolder() / voice.file});
  return files;
}

}  // namespace app::creator
