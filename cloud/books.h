// Adds books to the store by an admin command.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"

namespace cloud {

// Adds a book to the store and returns its record. `archive` is the path of the zip file that apps
// download, `icon` that of the cover. `fields` are the title, the author, the category and other fields of
// the record. The author is an account (`username`) and a name for readers (`fullname`), since several
// authors can share an account. If the author already has a book with an archive of this name, the new one
// replaces it. Throws Refused if a field is not valid, if another author's book has an archive of this name,
// or if the app could not open the book.
Json addBook(Objects& objects, const Config& config, const std::string& archive, const std::string& icon,
             const Json& fields);

long long nextBookIndex(Objects& objects);  // books are numbered in the order of publication

}  // namespace cloud
