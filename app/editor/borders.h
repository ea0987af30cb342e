// Decorative borders around a page, where a course allows them. The border is the last element of its page,
// and only these tools change it.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool isBookFrameEnable = false;  // for the life of the scene

void buildBorderTools();      // with the controls of a view whose page can have a border
void refreshBorderOptions();  // another page is shown, or the border has gone
void showBorderShelf();       // to choose one
void showBorderOptions();     // to replace, mirror or delete it

}  // namespace app::editor
