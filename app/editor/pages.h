// Opening a frame of a page; inserting, deleting and clearing pages; and the overview's controls for that.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// These change the current page without asking, and update the view. Voice recordings follow their pages.
void insertPage();  // after the current one
void deletePage();
void clearPage();

// Asks before something that the child has made is deleted. If there is nothing to lose, calls `act` at once.
void askBefore(const std::string& question, bool losesWork, std::function<void()> act);
void askToDeletePage(std::function<void()> deleted = {});
void askToClearPage(std::function<void()> cleared);

void openFramesOnTap();  // makes the overview's frames open at a double tap, empty ones at a single tap

// ---- The overview ----
void buildPageControls();    // call whenever the overview opens
void refreshPageControls();  // call after another page was shown
void turnPage(int by);
void showPageStrip();  // instead of the current toolbar

}  // namespace app::editor
