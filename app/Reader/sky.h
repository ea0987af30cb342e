// The meadow below a wide sky: the library stands on it, also while it only leads on to a course's book, or
// has none to open.
#pragma once

#include "app/fields.h"

namespace app::Reader {

Group sky(const std::string& words = "");

}  // namespace app::Reader
