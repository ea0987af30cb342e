// The books on this device.
#pragma once

#include "app/creator/project.h"

namespace app::creator {

struct KnownBook {
  std::string folder;
  BookDetails details;
};
// Returns the books in a folder such as "Project/anna/", sorted by the names of their own folders.
std::vector<KnownBook> booksIn(const std::string& folder);
inline std::vector<KnownBook> knownBooks;  // found by the last `findAllBooksTitle`
void findAllBooksTitle();                  // searches the folder `toplevelPath`
// Returns whether the user's projects already include the contest's template from this web address.
bool isCompetitionTemplatePresent(const std::string& address);

// Deletes all files of the book or none: a half-deleted book could be neither opened nor deleted.
bool removeBook(const std::string& folder);

}  // namespace app::creator
