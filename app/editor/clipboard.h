// The clipboards: one for an element, one for the contents of a frame.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void resetClipboards();  // call when the workspace opens

inline bool isElementCopied = false;  // false after pasting: one paste for each copy
bool copyElement();                   // the selected one; false if there is none or its files are missing
void pasteElement();                  // into the open frame

inline Colour currentTextColor = black;  // of new and pasted texts; follows the selected text

// Returns whether the open frame contains a character. It can't contain the same character twice.
bool characterInFrame(const std::string& assetsPath);

// The clipboard stores the position of the frame. Its elements are read when they are pasted. If the
// workspace keeps the copied frame for other projects (`keepsCopiedFrame`), the position doesn't follow
// reordered pages.
bool isFrameCopied();
void copyFrame();
void pasteFrame();  // into the open frame, which must be empty and have the same width
void updateCopiedFrame(const std::vector<int>& order);  // updates the position after pages were reordered

// Returns what messages call a frame in the middle of a sentence: "panel" or "page".
std::string lowercaseFrameName();

}  // namespace app::editor
