// The picture files of books: those that children put into their own, and those that the app leaves behind.
#pragma once

#include <set>

#include "app/creator/project.h"

namespace app::creator {

// How the pictures end that children put into their books. Others are none of theirs.
inline constexpr std::string_view pictureEndings[] = {".png", ".PNG", ".jpg", ".JPG"};

// Names of the child's own in the project's folder.
std::set<std::string> ownPictures(const Pages<projectObject>& pages);

// Removes the pictures of the child's own that neither the open project nor its saved files show any more.
void cleanUpExtraImage();

// Drops the plain copies of enciphered pictures, all but the child's own ("User").
void removeDecryptedImages(const std::string& folder, Base base = documents);

}  // namespace app::creator
