// The books on this device, and deleting them.
#include <algorithm>

#include "app/creator/parsehandler.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/questions.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::creator {
namespace {

bool isRecording(const std::string& file) {
  return file.find(".wav") != file.npos || file.find(".aif") != file.npos;
}

}  // namespace

std::vector<KnownBook> booksIn(const std::string& folder) {
  std::vector<KnownBook> books;
  for (auto& name : listFolder(documents / folder))
    if (folderExists(documents / (folder + name))) books.push_back({name, readBookInfo(folder, name)});
  return books;
}

void findAllBooksTitle() { knownBooks = booksIn(toplevelPath); }

bool isCompetitionTemplatePresent(const std::string& address) {
  const std::string file = address.substr(address.rfind('/') + 1);
  const auto end = file.find("Book.zip");
  if (end == 0 || end == file.npos) return false;
  return std::ranges::any_of(listFolder(documents / ("Project/" + user().name())),
                             [&](auto& folder) { return folder.find(file.substr(0, end)) != folder.npos; });
}

bool removeBook(const std::string& folder) {
  std::vector<Replacement> files;
  for (auto& name : listFolder(documents / folder))
    if (const Path file = documents / (folder + "/" + name); fileExists(file)) files.push_back({file});
  if (!replaceFiles(files)) return false;
  removeTree(documents / folder);
  return true;
}

void deleteCurrentBook() {
  auto files = listFolder(projectFolder());
  helpAnimation::deleteBookStart(std::ranges::any_of(files, isRecording) ? "audio" : "book");
}

void globalDelete(const std::string& kind) {
  if (projectName.empty()) return;
  const bool isWhole = kind == "book";
  bool isGone = true;
  if (isWhole)
    isGone = removeBook(toplevelPath + projectName);
  else
    for (auto& file : listFolder(projectFolder()))
      if (isRecording(file)) isGone &= removeFile(projectFolder() / file);
  const std::string title = " Current Book - \"" + book.ActualProjectName + "\"";
  if (isGone)
    toast->show((isWhole ? "Deleted" : "Deleted Audio Files for") + title, 5200ms);
  else
    toast->show(couldNotDelete, 5200ms);
  removeBookList();
  closeCurrentBook();
  findAllBooksTitle();
}

}  // namespace app::creator
