// All modules of the app by path. The table in modules.cpp is also the tour of the app.
#pragma once

#include "engine/screens/screens.h"

namespace app {

std::vector<engine::Module> allModules();

}  // namespace app
