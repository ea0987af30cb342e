// Two help pages about animations.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void animationHelpSlide(const Group& shelf);  // hides the shelf until they are closed

}  // namespace app::editor
