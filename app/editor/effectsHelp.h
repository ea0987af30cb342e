// Two help pages about animations.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void animationHelpSlide(const Group& shelf);  // shows the help, and hides the shelf until the help is closed

}  // namespace app::editor
