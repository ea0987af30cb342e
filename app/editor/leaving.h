// Saving, previewing and leaving the book.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Adds the buttons for home, save and preview, and in some books those for story ideas and a teacher's
// feedback. They belong to the view in which the workspace opens.
void buildBookControls();

void goHome();           // leaves the book, after a question if there are unsaved changes
void blockHomeButton();  // ignores the home button for 2 seconds, since "zoom out" was in the same place
void save();
void autosaveOpenBook();    // unless it is read-only or a review
void startAutosaveTimer();  // autosaves every 30 seconds until the book is closed
void leaveWorkspace();      // returns to the screen from which the book was opened

// From now on, the open book is autosaved when the app is suspended, and saved without asking when it exits.
void saveOnExit();

}  // namespace app::editor
