// What a touch on a picture of the shelf does: it adds the picture to the page or replaces the selected one.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// `file`: the picture's path in the documents folder. In the desktop build, the pictures of packs are
// encrypted. Then `file` is the path of the decrypted copy.
void pickFromShelf(const std::string& file);

// Replaces the picture of the selected element. For texts and characters, it only shows a message.
void replacePicture(const std::string& object);
void tellNotReplaceable();

}  // namespace app::editor
