// Trace lines for developers. `on` enables them.
#pragma once

#include "engine/base/base.h"

namespace app::Log {

inline const bool on = true;
inline void show(std::string_view text) {
  if (on) engine::print(text);
}

}  // namespace app::Log
