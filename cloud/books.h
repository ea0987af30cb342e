// Books for the store that are put there by hand.
#pragma once

#include "cloud/accounts.h"
#include "cloud/place.h"

namespace cloud {

// `archive` is a reader's package, `icon` a picture; `fields` are title, author (a user name), category and
// what else the store tells of it. The same author's archive of the same name is a corrected book, which
// replaces the old one. Throws Refused, with what is wrong, when the app could not open it.
Json addBook(Objects& objects, Accounts& accounts, const Place& place, const std::string& archive,
             const std::string& icon, const Json& fields);

long long nextBookIndex(Objects& objects);  // books are numbered as they are published

}  // namespace cloud
