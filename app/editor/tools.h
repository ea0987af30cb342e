// The edit view's toolbars, one for pictures and characters and one for texts, and the buttons that add
// elements.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildToolBars();  // adds the toolbars; call whenever the edit view opens, before anything is selected
// Shows the toolbar for the selected element, and updates its tools. `select` calls this function. Also call
// it when something else changes the tools: for example, "Paste" replaces "Copy" when an element has been
// copied.
void refreshToolState();

inline Group addButtons;  // at the left end of the toolbars

}  // namespace app::editor
