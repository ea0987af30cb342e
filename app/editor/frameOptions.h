// The options of the edit view, for all that stands in a frame: copy, paste, clear. Where a frame is the
// whole page, and has no overview, also what the overview offers for pages.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildFrameOptions();  // with each entry into the edit view

}  // namespace app::editor
