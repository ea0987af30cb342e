// The ways from frame to frame and page to page while elements are edited, and back to the overview.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void buildWalk();        // with each entry into the edit view: next, previous, and the way out
void refreshWalk();      // what the first two still lead to
void shadeOtherFrame();  // of a row with two frames
void nextFrame();
void previousFrame();
void zoomOut();

bool mayTurn();  // once in half a second, where the workspace wants it so

}  // namespace app::editor
