// The books on this device.
#pragma once

#include "app/creator/project.h"

namespace app::creator {

struct KnownBook {
  std::string folder;
  BookDetails details;
};
std::vector<KnownBook> booksIn(const std::string& folder);  // "Project/anna/"; by their names
inline std::vector<KnownBook> knownBooks;                   // of `toplevelPath`, as last looked for
void findAllBooksTitle();
bool isCompetitionTemplatePresent(const std::string& address);  // among the user's books

// All of its files, or none: half a book could be neither opened nor deleted.
bool removeBook(const std::string& folder);

}  // namespace app::creator
