// Scrolls a single page, which is higher than its visible part, with a knob beside it.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Adds the page's background and the knob, scrolled to the top of the page. Call it whenever the edit view
// opens.
void buildScroller();

}  // namespace app::editor
