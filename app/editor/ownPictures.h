// The child's own photos on a page. They are in the project's folder.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void pickFromGallery();  // adds a chosen photo to the page, or replaces the selected picture
void copyUserPicture(const std::string& file);  // the same for a file in Assets/User, on the desktop build

}  // namespace app::editor
