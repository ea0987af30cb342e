// Decorative borders around a page, if the course allows them. A border is the last element of its page, and
// only these tools change it.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool isBookFrameEnable = false;  // set when the workspace opens

void buildBorderTools();      // for a view whose page can have a border
void refreshBorderOptions();  // call after another page was shown, or the border was changed
void showBorderShelf();       // to choose one
void showBorderOptions();     // to replace, mirror or delete it

}  // namespace app::editor
