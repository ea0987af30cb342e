// Navigation in the edit view: from frame to frame and from page to page, and back to the overview.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildNavigation();    // adds the navigation buttons; call whenever the edit view opens
void refreshNavigation();  // hides "previous" in the first frame; call after another frame was opened
void shadeOtherFrame();    // in a row with two frames, darkens the one that isn't open
void nextFrame();
void previousFrame();
void zoomOut();

// Returns whether the editor accepts a page turn or a key now, in the overview or in the edit view. If
// `guardsTurns` is set for the workspace, the editor ignores both for half a second after the last page turn
// or key that it has accepted.
bool allowPageTurn();

}  // namespace app::editor
