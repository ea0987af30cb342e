// The school and the accounts that new services start with. The first passwords stand in passwords.txt.
#pragma once

#include "cloud/accounts.h"
#include "cloud/place.h"
#include "cloud/storage.h"

namespace cloud {

void bringPeople(Objects& objects, Accounts& accounts, Storage& storage, const Place& place);

}  // namespace cloud
