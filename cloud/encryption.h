// Encrypts files in the archives that the app downloads. Each installation of the services has its own keys,
// so the build can't encrypt these files in advance.
#pragma once

#include "engine/files/files.h"

namespace cloud {

// Animated characters are files named "skeleton.json", except those below "spine_example". If the archive has
// any, writes a copy of the archive, in which an encrypted file "skeleton" replaces each of them. If it has
// none, deletes the copy that an earlier call may have written. Returns false on failure; the log says why.
bool encryptCharacters(const engine::Path& archive, const engine::Path& copy, const std::string& key);

// The same for pictures: "cow.png" becomes "cow.pnge". The desktop build needs its packs in this form.
bool encryptPictures(const engine::Path& archive, const engine::Path& copy, const std::string& key);

}  // namespace cloud
