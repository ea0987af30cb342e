// Decorative borders around a page, if the course allows them. A border is the last element of its page, and
// can't be selected.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool isBookFrameEnable = false;  // whether pages can have borders; set when the workspace opens

void buildBorderTools();      // adds the shelf and the options to the open view, if pages can have borders
void refreshBorderOptions();  // updates and closes the options; call after the page or its border has changed
void showBorderShelf();       // to choose a border
void showBorderOptions();     // to replace, mirror or delete the border

}  // namespace app::editor
