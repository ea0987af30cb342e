// The picture files of books: those that children add, and decrypted copies that the app leaves behind.
#pragma once

#include <set>

#include "app/creator/project.h"

namespace app::creator {

// The file extensions of pictures. The functions below never delete other files.
inline constexpr std::string_view pictureEndings[] = {".png", ".PNG", ".jpg", ".JPG"};

// Returns the file names of the child's own pictures. They are in the project's folder.
std::set<std::string> ownPictures(const Pages<projectObject>& pages);

// Deletes the child's own pictures that neither the open project nor its saved files use any more. On the
// desktop build, it also deletes the decrypted copies of asset pictures.
void cleanUpExtraImage();

// Deletes the decrypted copies of encrypted pictures in `folder` and its subfolders. Leaves out subfolders
// called "User": the pictures there are the child's own, and not copies.
void removeDecryptedImages(const std::string& folder, Base base = documents);

}  // namespace app::creator
