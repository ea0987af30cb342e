// Chooses the archive that updates an asset pack.
#pragma once

#include "app/globals.h"

namespace app {

// Returns the URL of the archive that updates a pack (a row of the table Assets) to `version`, or "" if there
// is nothing to download. The URL may be relative to the store's server. `withServer` completes it.
std::string urlByVersion(const Row& pack, const std::string& version);

}  // namespace app
