// The effects that children record for the elements of their books. The creator stores them, and the reader
// gets them with the book.
#pragma once

#include "app/globals.h"

namespace app {

// The recorded effect of an element. Its positions are those that the element has on the screen while the
// child edits the frame.
struct objectAnimation {
  // "true" if the element has an effect. After the child has removed an effect, `isAnimated` is "", but
  // `transitTime` and `delay` keep their values for the next effect.
  std::string isAnimated;
  std::string animationType;  // "Static" for a picture or a text, "Spine" for a character
  std::string effectName;
  double startX = 0, startY = 0, endX = 0, endY = 0;
  double startAlpha = 1, endAlpha = 1;
  double startScaleX = 1, startScaleY = 1, endScaleX = 1, endScaleY = 1;
  std::optional<double> transitTime, delay;  // in ms

  explicit operator bool() const { return !isAnimated.empty() && isAnimated != "false"; }
};

}  // namespace app
