// The colours of the app's pictures, for what the code draws between them.
#pragma once

#include "engine/engine.h"

namespace app::look {

using namespace engine;

inline constexpr Colour ink{0.28, 0.19, 0.11}, paper{1, 0.97, 0.91}, blue{0.11, 0.42, 0.71},
    sky{0.78, 0.91, 0.97};  // behind whatever a screen leaves free

// Words stand on it where there is a picture below them.
inline Object plate(double width, double height) {
  return roundedRectangle(width, height, 12).fill(paper).stroke(white, 3);
}

// Over a screen, below what has to be answered or closed first.
inline Object shade(double depth = 0.7) {
  return rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(black).alpha(depth).swallowTouches();
}

}  // namespace app::look
