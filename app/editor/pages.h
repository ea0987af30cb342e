// The pages of the book: opening a frame, and inserting, deleting and clearing pages. The overview's controls
// for it.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// All three act on the current page, draw what is shown then, and ask nobody. The voices of the pages follow.
void insertPage();  // behind it
void deletePage();
void clearPage();

// What a child has made doesn't go at one touch: where there is something to lose, "yes" has to follow.
void askBefore(const std::string& question, bool losesWork, std::function<void()> act);
void askToDeletePage(std::function<void()> deleted = {});
void askToClearPage(std::function<void()> cleared);

void offerDoubleTap();  // on each frame of the overview: it opens the frame

// ---- The overview ----
void buildPageControls();    // with each entry
void refreshPageControls();  // another page is shown
void turnPage(int by);
void showPageStrip();  // in place of whatever bar is there

}  // namespace app::editor
