// One animated character that plays in a loop on a screen: "crab", "fish", "bee", "turtle", "dolphin" or
// "snail".
#pragma once

#include "app/globals.h"

namespace app::simpleSpineHandler {

struct Config {
  std::string charName, animation;
  double x = centreX, y = centreY, xScale = 1, yScale = 1;
};
Group init(const Config& config);  // replaces the previous character
void removeAll();

}  // namespace app::simpleSpineHandler
