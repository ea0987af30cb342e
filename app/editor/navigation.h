// Navigation in the edit view: from frame to frame and from page to page, and back to the overview.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildNavigation();    // the buttons next, previous and zoom out; call whenever the edit view opens
void refreshNavigation();  // shows the buttons that the open frame needs; call it after opening another frame
void shadeOtherFrame();    // in a row with two frames
void nextFrame();
void previousFrame();
void zoomOut();

// Call this before a page is turned, and for each key. In a workspace that guards against double taps it
// returns false if it has returned true less than half a second ago.
bool allowPageTurn();

}  // namespace app::editor
