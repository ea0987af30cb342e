// The background colour, which shows where no screen has painted anything. Black unless the app sets another
// one.
#pragma once

#include "engine/stage/look.h"

namespace engine {

void setBackgroundColour(Colour colour);
Colour backgroundColour();

}  // namespace engine
