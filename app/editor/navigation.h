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

// Returns false within half a second of the last turn, if the workspace guards against double taps.
bool allowPageTurn();

}  // namespace app::editor
