// Every module of the app by its path: reading the table from top to bottom is the tour of the app.
#pragma once

#include "engine/screens/screens.h"

namespace app {

std::vector<engine::Module> allModules();

}  // namespace app
