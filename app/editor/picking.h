// What a touch on a picture of the shelf does: it adds the picture to the page or replaces the selected one.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void pickFromShelf(const std::string& file);  // the path of a decrypted picture in the documents folder

// Replaces the picture of the selected element. For texts and characters, it only shows a message.
void replacePicture(const std::string& object);
void tellNotReplaceable();

}  // namespace app::editor
