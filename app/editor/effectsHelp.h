// Two pages that show how to teach an element to move.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void animationHelpSlide(const Group& shelf);  // in place of the shelf, which comes back

}  // namespace app::editor
