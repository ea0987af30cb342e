// Encrypts members of the bundled archives. Each installation has its own keys, so the build can't do it.
#pragma once

#include "engine/files/files.h"

namespace cloud {

// If the archive contains animated characters ("skeleton.json", except below "spine_example"), writes a copy
// with an encrypted "skeleton" in place of each. Otherwise deletes the copy, if there is one. Returns false
// on failure; the log says why.
bool encryptCharacters(const engine::Path& archive, const engine::Path& copy, const std::string& key);

// The same for pictures: "cow.png" becomes "cow.pnge". The desktop build needs its packs in this form.
bool encryptPictures(const engine::Path& archive, const engine::Path& copy, const std::string& key);

}  // namespace cloud
