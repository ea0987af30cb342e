// The tools of the edit view: a bar for pictures and characters, one for texts, and the buttons that add
// them.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildToolBars();  // with each entry into the edit view, before anything is selected
// Shows the bar that belongs to the selection, as it stands now. After each change of the selection, which
// `select` sees to, and of the clipboards.
void refreshToolState();

inline Group addButtons;  // at the left end of the bars

}  // namespace app::editor
