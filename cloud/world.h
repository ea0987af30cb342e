// The bundled content, so that a new installation is ready to use: a school with its people, an editor and
// reviewers, courses, books, packs of pictures. world/README.md describes how to add to it.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"
#include "cloud/storage.h"

namespace cloud {

// Adds all bundled content to a new installation. In an existing installation, adds what is new in the
// bundled content, and updates what has changed there since the last start. Fields that people have
// changed stay as they are, and records that they have deleted aren't added again. All of this is one
// transaction.
void installContent(Objects& objects, Accounts& accounts, Storage& storage, const Config& config);

}  // namespace cloud
