// The edit view's toolbar with the options for a frame: copy, paste, clear. Some types of books open in
// the edit view, not in the overview of a page. For these, the toolbar also has the options for pages.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildFrameOptions();  // adds the toolbar and its button; call whenever the edit view opens

}  // namespace app::editor
