// Scrolls a single page, which is higher than its visible part, with a knob beside it.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildScroller();  // call whenever the edit view opens, at the top of the page

}  // namespace app::editor
