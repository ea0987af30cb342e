// What shows wherever no screen has painted anything: black, until the app chooses another colour.
#pragma once

#include "engine/stage/look.h"

namespace engine {

void setGroundColour(Colour colour);
Colour groundColour();

}  // namespace engine
