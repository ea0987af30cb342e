// The clipboards: one for an element, one for all that stands in a frame.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void beginClipboards();  // with the workspace

inline bool isElementCopied = false;  // and not yet pasted: one paste for each copy
bool copyElement();                   // the selected one. False: it can't be, and the child has been told why
void pasteElement();                  // into the open frame, in its middle

inline Colour currentTextColor = black;  // of new and pasted texts: that of the text selected last

// A character can stand in a frame only once.
bool characterInFrame(const std::string& assetsPath);

// Remembers where a frame is, not what stands in it: that is read when it is pasted.
bool isFrameCopied();
void copyFrame();
void pasteFrame();  // into the open frame, which has to be empty and as wide
void copiedFrameFollows(const std::vector<int>& order);  // its page, when pages come and go

// What the messages call a frame within a sentence: "panel" or "page".
std::string partWithin();

}  // namespace app::editor
