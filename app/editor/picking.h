// What a touch on a picture of the shelf does: it comes onto the page, or takes the place of the selected
// one.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void pickFromShelf(const std::string& file);  // a plain picture among the documents

// Gives the selected element another picture. Texts and characters refuse, and say so.
void replacePicture(const std::string& object);
void tellCharactersStay();

}  // namespace app::editor
