// A single page is twice as high as the window through which it is edited: a knob beside it moves it up.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildScroller();  // with each entry into the edit view, which begins at the top of the page

}  // namespace app::editor
