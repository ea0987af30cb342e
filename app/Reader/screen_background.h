// The library's background, a meadow below a wide sky, with an optional text. It is also shown while a
// course's book is being opened, or if there is no book to open.
#pragma once

#include "app/globals.h"

namespace app::Reader {

Group screenBackground(const std::string& words = "");

}  // namespace app::Reader
