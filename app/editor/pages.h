// Opening a frame of a page; inserting, deleting and clearing pages; and the overview's controls for that.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// These change the book without asking, and update the view. Voice recordings follow their pages.
void insertPage();  // after the current one
void deletePage();
void clearPage();

// Asks the child before `act` deletes something that the child has made. If `losesWork` is false, calls `act`
// at once.
void askBefore(const std::string& question, bool losesWork, std::function<void()> act);
void askToDeletePage(std::function<void()> deleted = {});
void askToClearPage(std::function<void()> cleared);

// Makes the overview's frames open at a double tap. An empty frame also gets a plus, which opens it at a
// single tap.
void openFramesOnTap();

// ---- The overview ----
void buildPageControls();    // adds the controls; call whenever the overview opens
void refreshPageControls();  // updates the controls; call after another page was shown
void turnPage(int by);
void showPageStrip();  // shows the list of pages instead of the current toolbar

}  // namespace app::editor
