// Replaces screens by empty ones, for tests that only check whether a screen is opened.
#pragma once

#include "app/modules.h"

inline void stubScreens(std::initializer_list<const char*> screens) {
  auto modules = app::allModules();
  for (auto name : screens) modules.insert(modules.begin(), {.path = name, .create = [] {}});
  engine::setModules(modules);
}
