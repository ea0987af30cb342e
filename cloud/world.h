// The bundled content, so that a new installation is ready to use: a school with its people, an editor and
// reviewers, courses, books, packs of pictures. world/README.md describes how to add to it.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"
#include "cloud/storage.h"

namespace cloud {

// Adds all bundled content to a new installation, and to an existing one what is new or has changed since its
// last start. What people have changed or deleted stays so. All of it is one transaction.
void installContent(Objects& objects, Accounts& accounts, Storage& storage, const Config& config);

}  // namespace cloud
