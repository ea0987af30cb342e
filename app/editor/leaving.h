// Saving, previewing and leaving the book.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Adds the buttons for home, save and preview, and in some books those for story ideas and a teacher's
// feedback. They are in the view with which a book opens: the overview of a page, or the edit view.
void buildBookControls();

void goHome();  // leaves the book, after a question if there are unsaved changes
// Ignores the home button for 2 seconds after a touch on "zoom out". "Zoom out" was in the same place, so a
// second tap on it would leave the book.
void blockHomeButton();
void save();
void autosaveOpenBook();    // unless it is read-only or a review
void startAutosaveTimer();  // autosaves every 30 seconds until the book is closed
void leaveWorkspace();      // returns to the screen from which the book was opened

// From now on, the open book is autosaved when the app is suspended, and saved without asking when it exits.
void saveOnExit();

}  // namespace app::editor
