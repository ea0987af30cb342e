// Records and files that name an account by its user name: books, orders, works, and the books that an editor
// or reviewer is working on. They remain when the account is deleted, and belong to the next account of that
// name.
#pragma once

#include "cloud/objects.h"

namespace cloud {

bool hasBelongings(Objects& objects, const std::string& username);
void renameBelongings(Objects& objects, const std::string& before, const std::string& after);

}  // namespace cloud
