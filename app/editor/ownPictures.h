// The child's own photos on a page. They stand in the project's folder.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void pickFromGallery();  // what is chosen comes onto the page, or into the selected picture
void copyUserPicture(const std::string& file);  // the same, on the desktop build, from the folder Assets/User

}  // namespace app::editor
