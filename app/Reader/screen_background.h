// The library's background, a meadow below a wide sky, with an optional text.
#pragma once

#include "app/globals.h"

namespace app::Reader {

Group screenBackground(const std::string& words = "");

}  // namespace app::Reader
