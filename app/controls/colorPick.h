// A painter's palette, from which a child picks one of a few colours.
#pragma once

#include "app/globals.h"

namespace app {

// Called once with the chosen colour: OK is the only way to leave. The alpha value stays as given.
using ColourCallback = std::function<void(Colour)>;

namespace Reader::colorPick {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}
namespace creator::colorPick {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}

void closePalette();  // without a choice, when the screen below is closed

// Used by both kinds of picker. OK calls `chosen`, slides the popup down to `hiddenY` and removes it. While
// the popup is open, the page below gets no keys except "back".
void closeOnOk(const Object& okButton, const Group& popup, const Object& behind, double hiddenY,
               std::function<void()> chosen);

}  // namespace app
