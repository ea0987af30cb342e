// For programs that answer strangers.
#pragma once

#include "engine/base/base.h"

namespace engine {

// From now on a database's statement fails once it has worked for that long. Waiting doesn't count.
void limitStatements(Ms work);

}  // namespace engine
