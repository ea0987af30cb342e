// What the cloud client has to tell the screens. It knows none of them: a result goes by its code to whoever
// acts on it.
#pragma once

#include "engine/engine.h"

namespace app {

struct ProgressResult {
  std::string value1{}, value2{};
  engine::Json payload{};
};

// False: nobody knows this code, so it is a message for the user.
bool deliver(const std::string& code, const ProgressResult& result = {});

}  // namespace app
