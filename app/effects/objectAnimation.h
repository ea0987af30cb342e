// What a child has recorded for an element of a book: the creator keeps it, and the reader gets it with the
// book.
#pragma once

#include "app/fields.h"

namespace app {

// The effect that a child has recorded for an element. Its places are those of the workspace's editing view.
struct objectAnimation {
  std::string isAnimated;  // "true"; "" without an effect, when transitTime and delay stay for the next one
  std::string animationType;  // "Static" for a picture, "Spine" for a character
  std::string effectName;
  double startX = 0, startY = 0, endX = 0, endY = 0;
  double startAlpha = 1, endAlpha = 1;
  double startScaleX = 1, startScaleY = 1, endScaleX = 1, endScaleY = 1;
  std::optional<double> transitTime, delay;  // in ms, as the child typed them

  explicit operator bool() const { return !isAnimated.empty() && isAnimated != "false"; }
};

}  // namespace app
