// Saving the book, looking at it, and going away from it.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Home, save, preview, and what only some books have: story ideas, and a teacher's feedback. In the view that
// the workspace begins with.
void buildBookControls();

void goHome();    // asks whether to save, or leaves at once when the book may only be looked at
void restHome();  // for a moment: the way out of a frame stood in the same place
void save();
void keepOpenBook();    // what has not been saved of it, for the next time that it is opened
void keepNowAndThen();  // in case that the battery runs out
void keepAtTheEnd();    // when the app ends over an open book, nobody can be asked: its changes are kept
void leaveWorkspace();  // for the screen from which the book was opened

}  // namespace app::editor
