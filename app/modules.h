// All modules of the app by path. To get to know the app, read the table in modules.cpp from top to bottom.
#pragma once

#include "engine/screens/screens.h"

namespace app {

std::vector<engine::Module> allModules();

}  // namespace app
