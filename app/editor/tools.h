// The tools of the edit view: the bars for pictures and for texts, the clipboard for one element, and the
// options, with the clipboard for a whole frame.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

void buildToolBars();  // with each entry into the edit view, before anything is selected
// Shows the bar that belongs to the selection, as it stands now. After each change of the selection, which
// `select` sees to, and of the clipboards.
void refreshToolState();

// What keys do as well as the buttons, with the selected element.
inline bool isElementCopied = false;  // and not yet pasted: one paste for each copy
bool copyElement();                   // false: it can't be copied, and the child has been told why
void pasteElement();
void deleteElement();

inline Field textBox;  // writes the selected text

}  // namespace app::editor
