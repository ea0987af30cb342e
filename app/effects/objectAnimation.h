// The effects that children record for the elements of their books. The creator stores them, and the reader
// gets them with the book.
#pragma once

#include "app/globals.h"

namespace app {

// The recorded effect of an element. Positions are those of the workspace's editing view.
struct objectAnimation {
  std::string isAnimated;     // "true"; "": no effect, transitTime and delay are kept for the next one
  std::string animationType;  // "Static" for a picture, "Spine" for a character
  std::string effectName;
  double startX = 0, startY = 0, endX = 0, endY = 0;
  double startAlpha = 1, endAlpha = 1;
  double startScaleX = 1, startScaleY = 1, endScaleX = 1, endScaleY = 1;
  std::optional<double> transitTime, delay;  // in ms

  explicit operator bool() const { return !isAnimated.empty() && isAnimated != "false"; }
};

}  // namespace app
