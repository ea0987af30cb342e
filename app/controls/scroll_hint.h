// A sign at the bottom edge of a scroll view while there is more content below. A touch on it scrolls down.
#pragma once

#include "app/globals.h"

namespace app {

// Adds the sign to a list. Call this when the rows are complete, and again when they have changed. `x`: a
// position where the sign covers no text; by default the right end, which lines rarely reach.
void showScrollHint(const Scroll& list, double x = canvasWidth);

// Returns `style`, but with a smaller width if the text is taller than the list (`height`). Then the sign
// covers no text.
TextStyle besideScrollHint(std::string_view words, TextStyle style, double height);

}  // namespace app
