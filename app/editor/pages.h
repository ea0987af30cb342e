// The overview's pages: opening a frame, turning to another page, choosing a layout, and inserting, deleting
// and clearing pages.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildPageControls();    // with each entry into the overview
void refreshPageControls();  // another page is shown
void offerDoubleTap();       // on each frame of the page: it opens the frame

}  // namespace app::editor
