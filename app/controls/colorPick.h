// A painter's palette, from which a child picks one of a few colours.
#pragma once

#include "app/globals.h"

namespace app {

// Called with the chosen colour when the child touches OK. Its alpha value is that of the start colour.
using ColourCallback = std::function<void(Colour)>;

namespace Reader::colorPick {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}
namespace creator::colorPick {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}

// Removes the open palette, or the open picker of colorPicker.h, without a choice.
void closeColourPicker();

// Used by the palette and by the picker of colorPicker.h. OK calls `chosen`, slides the popup down to
// `hiddenY`, and removes it and `behind`, which covers the page. While the popup is open, the page gets no
// keys except "back".
void closeOnOk(const Object& okButton, const Group& popup, const Object& behind, double hiddenY,
               std::function<void()> chosen);

}  // namespace app
