// A square of shades and a bar of hues, from which a child picks any colour.
#pragma once

#include "app/controls/colorPick.h"

namespace app {

namespace Reader::colorPicker {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}
namespace creator::colorPicker {
void show(ColourCallback onDone, Colour start = {1, 0, 0});
}

}  // namespace app
