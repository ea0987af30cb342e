// The colours of the app's pictures, for shapes and texts that the code draws.
#pragma once

#include "engine/engine.h"

namespace app::look {

using namespace engine;

inline constexpr Colour ink{0.28, 0.19, 0.11}, paper{1, 0.97, 0.91}, blue{0.11, 0.42, 0.71},
    sky{0.78, 0.91, 0.97};  // the background where a screen draws nothing

// A background for text over a picture.
inline Object plate(double width, double height) {
  return roundedRectangle(width, height, 12).fill(paper).stroke(white, 3);
}

// Darkens the screen behind a dialog and blocks touches on it.
inline Object shade(double depth = 0.7) {
  return rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(black).alpha(depth).swallowTouches();
}

}  // namespace app::look
