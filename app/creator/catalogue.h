// Which archive brings a pack up to date.
#pragma once

#include "app/fields.h"

namespace app {

// For a row of Assets and the version that is wanted; "" when there is nothing to fetch.
std::string urlByVersion(const Row& pack, const std::string& version);

}  // namespace app
