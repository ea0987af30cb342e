// Decorative borders around a page, if the course allows them. A border is the last element of its page, and
// can't be selected.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool isBookFrameEnable = false;  // whether pages can have borders; set when the workspace opens

// Creates the shelf of borders and the bar with the options for a border, if pages can have borders. Both are
// hidden at first.
void buildBorderTools();
// Call this after another page was opened, or the page's border has changed. Closes the bar with the options,
// and dims those that need a border if the page has none.
void refreshBorderOptions();
void showBorderShelf();    // to choose a border
void showBorderOptions();  // to replace, mirror or delete the border

}  // namespace app::editor
