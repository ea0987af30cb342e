// The knob beside a page, with which the child scrolls the page. Only the workspace `singlePage` has it,
// because its pages are higher than their visible part.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Adds the page's background and the knob, scrolled to the top of the page. Call it whenever the edit view
// opens.
void buildScroller();

}  // namespace app::editor
