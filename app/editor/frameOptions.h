// The edit view's options for a frame: copy, paste, clear. Without an overview, also the options for pages.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildFrameOptions();  // call whenever the edit view opens

}  // namespace app::editor
