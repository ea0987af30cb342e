// The text box in the toolbar for texts, and the choice of the text's colour.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

inline constexpr std::string_view firstWords = "Text.";  // a new text shows this until the child types
inline Field textBox;
inline bool hasWritten = false;  // whether the child has typed since the last call of `showInTextBox`

void buildTextBox(const Group& bar);
void showInTextBox(const projectObject* text);  // nullptr: clears the box
// Lets the child choose a colour for the selected text. Texts that are added after that get the same colour.
void chooseTextColour();

}  // namespace app::editor
