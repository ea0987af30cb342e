// The school and the accounts of a new installation. Their first passwords are in passwords.txt.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"
#include "cloud/storage.h"

namespace cloud {

void createFirstAccounts(Objects& objects, Accounts& accounts, Storage& storage, const Config& config);

}  // namespace cloud
