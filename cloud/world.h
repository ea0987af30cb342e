// What the services bring along, so that a newcomer finds everything alive: a school with its people, an
// editor and reviewers, courses, books, packs of pictures. world/README.md tells how to add to it.
#pragma once

#include "cloud/accounts.h"
#include "cloud/place.h"
#include "cloud/storage.h"

namespace cloud {

// Gives new services everything, and services in use what is new or has changed since their last start. What
// people have changed or deleted stays so. A start that breaks off has given nothing.
void bringWorld(Objects& objects, Accounts& accounts, Storage& storage, const Place& place);

}  // namespace cloud
