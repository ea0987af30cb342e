// Where the child writes: the box in the bar for texts, and the colour of what it writes.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

inline constexpr std::string_view firstWords = "Text.";  // of a new text, until the child writes its own
inline Field textBox;
inline bool hasWritten = false;  // since the text was selected

void buildTextBox(const Group& bar);
void showInTextBox(const projectObject* text);  // none: it is empty
void chooseTextColour();                        // of the selected text, and of later ones

}  // namespace app::editor
