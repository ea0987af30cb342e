// The clipboards: one for an element, one for the contents of a frame.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Empties the clipboards. Call this when a workspace opens. If `keepsCopiedFrame` is set for the workspace,
// the position of a copied frame stays.
void resetClipboards();

// Whether an element can be pasted. Becomes false after pasting it, so each copy can be pasted only once.
inline bool isElementCopied = false;
bool copyElement();   // the selected one; false if there is none or its files are missing
void pasteElement();  // into the open frame

// The colour of new and pasted texts. When a text is selected, its colour is stored here.
inline Colour currentTextColor = black;

// Returns whether the open frame contains this character. A frame can't contain the same character twice.
bool characterInFrame(const std::string& assetsPath);

// The clipboard stores only the position of the copied frame. Its elements are read when the frame is pasted.
bool isFrameCopied();
void copyFrame();
void pasteFrame();  // into the open frame, which must be empty and have the same width
// Updates the position of the copied frame after pages were reordered. If `keepsCopiedFrame` is set for the
// workspace, the position stays, and may then belong to another frame.
void updateCopiedFrame(const std::vector<int>& order);

// Returns what messages call a frame in the middle of a sentence: "panel" or "page".
std::string lowercaseFrameName();

}  // namespace app::editor
