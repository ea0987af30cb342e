// What carries an account's name: books, orders and works, and what an editor or reviewer has in hand. It
// stays when the account is gone, and whoever gets the name next gets all of it.
#pragma once

#include "cloud/objects.h"

namespace cloud {

bool hasBelongings(Objects& objects, const std::string& username);
void renameBelongings(Objects& objects, const std::string& before, const std::string& after);

}  // namespace cloud
