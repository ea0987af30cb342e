// The edit view's options for a frame: copy, paste, clear. If the workspace opens books in the edit view,
// also the options for pages.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildFrameOptions();  // adds the toolbar and its button; call whenever the edit view opens

}  // namespace app::editor
