// The tools of the edit view: the bars for pictures and for texts.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildToolBars();  // with each entry into the edit view, before anything is selected
// Shows the bar that belongs to the selection, as it stands now. After each change of the selection, which
// `select` sees to, and of the clipboards.
void refreshToolState();

void deleteElement();  // the selected one

inline Field textBox;  // writes the selected text

}  // namespace app::editor
