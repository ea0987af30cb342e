// A sign at the lower edge of a list that it goes on below. A touch on it leads on.
#pragma once

#include "app/fields.h"

namespace app {

// Once its rows stand, and again when there are others. `x`: where it covers no words; at the right end,
// where lines seldom reach, unless it fits there.
void showMore(const Scroll& list, double x = canvasWidth);

// For a long text in a view of this height: lines that end before the sign, if it will be there.
TextStyle besideSign(std::string_view words, TextStyle style, double height);

}  // namespace app
