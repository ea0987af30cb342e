// What a new service starts with, so that a newcomer finds everything alive: a school with its people, an
// editor and reviewers, a course, submitted books. Its files are built from cloud/world and stand beside the
// program.
#pragma once

#include "cloud/accounts.h"
#include "cloud/place.h"
#include "cloud/storage.h"

namespace cloud {

// Does nothing when there is one. A start that breaks off leaves none.
void makeWorld(Objects& objects, Accounts& accounts, Storage& storage, const Place& place);

}  // namespace cloud
