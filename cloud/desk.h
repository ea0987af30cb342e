// The maker's desk: what the maker's staff does by hand, from a shell. It works on the data folder itself,
// whether the services run or not.
#pragma once

#include "cloud/accounts.h"
#include "cloud/place.h"

namespace cloud {

// `words`: "list", "show", "set", "delete", "book" or "order" with what belongs to it. False when they make
// no sense. Throws Refused or HttpError as the backend does.
bool atTheDesk(Objects& objects, Accounts& accounts, const Place& place,
               const std::vector<std::string>& words);

}  // namespace cloud
