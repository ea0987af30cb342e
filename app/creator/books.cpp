#include "app/creator/books.h"

#include <algorithm>

#include "app/creator/files.h"
#include "app/user.h"

namespace app::creator {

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

// First moves the whole folder away in one step, so that the book is never half deleted. Unlike
// `replaceFiles`, this needs no free space: children delete books when the disk is full.
bool removeBook(const std::string& folder) {
  const Path trash = temporary / "deleted book";
  removeTree(trash);  // left over if the app ended during a deletion
  if (!renamePath(documents / folder, trash)) return false;
  removeTree(trash);
  return true;
}

}  // namespace app::creator
