// Decorative borders around a page, if the course allows them. A border is the last element of its page, and
// can't be selected.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool isBookFrameEnable = false;  // whether pages can have borders; set when the workspace opens

void buildBorderTools();      // adds the tools to a view whose page can have a border
void refreshBorderOptions();  // updates and closes the options; call after the page or its border has changed
void showBorderShelf();       // to choose a border
void showBorderOptions();     // to replace, mirror or delete the border

}  // namespace app::editor
