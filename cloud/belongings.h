// Records and files that name an account by its user name: books, orders, pupils' works, and the books that
// an editor or reviewer is working on. They remain when the account is deleted, so nobody can sign up with
// its name any more. If an administrator creates a new account with this name, they belong to the new
// account.
#pragma once

#include "cloud/objects.h"

namespace cloud {

bool hasBelongings(Objects& objects, const std::string& username);
void renameBelongings(Objects& objects, const std::string& before, const std::string& after);

}  // namespace cloud
