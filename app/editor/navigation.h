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

// Call this before a turn. Returns false within half a second of the last one, if the workspace guards
// against double taps.
bool allowPageTurn();

}  // namespace app::editor
