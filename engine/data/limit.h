// For servers: limits the work that a client's request can cause.
#pragma once

#include "engine/base/base.h"

namespace engine {

// From now on a database statement fails once it has used that much CPU time. 0: no limit.
void limitStatements(Ms maxCpuTime);

}  // namespace engine
