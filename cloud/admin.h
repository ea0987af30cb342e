// The admin commands, which are run from a shell. They work on the data folder itself, whether the services
// are running or not.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"

namespace cloud {

// `words`: the command ("list", "show", "set", "delete", "book" or "order") and its arguments. Returns false
// if they don't have the form that the usage text shows. Throws Refused or HttpError if the command fails.
bool runAdminCommand(Objects& objects, Accounts& accounts, const Config& config,
                     const std::vector<std::string>& words);

}  // namespace cloud
