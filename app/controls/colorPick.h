// A painter's palette, from which a child picks one of a few colours.
#pragma once

#include "app/fields.h"

namespace app {

// Told once what has been chosen: the child leaves by OK alone. Alpha comes back as it was.
using ColourChosen = std::function<void(Colour)>;

namespace Reader::colorPick {
void show(ColourChosen onDone, Colour start = {1, 0, 0});
}
namespace creator::colorPick {
void show(ColourChosen onDone, Colour start = {1, 0, 0});
}

void closePalette();  // without a choice: the screen below goes

// What both kinds of picker do at OK: they slide down so far, and are gone. Until then no key turns the page
// behind.
void endsByOk(const Object& okButton, const Group& popup, const Object& behind, double away,
              std::function<void()> chosen);

}  // namespace app
