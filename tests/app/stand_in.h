// Screens that a test only wants to arrive at, or that come later: empty ones stand in for them.
#pragma once

#include "app/modules.h"

inline void standIn(std::initializer_list<const char*> screens) {
  auto modules = app::allModules();
  for (auto name : screens) modules.insert(modules.begin(), {.path = name, .create = [] {}});
  engine::setModules(modules);
}
