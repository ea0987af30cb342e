// One friend that plays beside what a screen shows, again and again: "crab", "fish", "bee", "turtle",
// "dolphin" or "snail".
#pragma once

#include "app/fields.h"

namespace app::simpleSpineHandler {

struct Config {
  std::string charName, animation;
  double x = centreX, y = centreY, xScale = 1, yScale = 1;
};
Group init(const Config& config);  // in place of the one before
void removeAll();

}  // namespace app::simpleSpineHandler
