// Navigation in the edit view: from frame to frame and from page to page, and back to the overview.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildNavigation();    // the buttons next, previous and zoom out; whenever the edit view opens
void refreshNavigation();  // after another frame was opened
void shadeOtherFrame();    // in a row with two frames
void nextFrame();
void previousFrame();
void zoomOut();

// Call this before a page is turned, and for each key. Returns false within half a second after it has last
// returned true, if the workspace guards against double taps.
bool allowPageTurn();

}  // namespace app::editor
