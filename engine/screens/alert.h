// The alerts that are open, for tests.
#pragma once

#include "engine/screens/system.h"

namespace engine {

struct ShownAlert {
  std::string title, message;
  std::vector<std::string> buttons;
};
std::vector<ShownAlert> shownAlerts();  // the first one is visible, the others are queued
void pressAlert(int button);            // of the visible alert

}  // namespace engine
