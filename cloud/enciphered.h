// Archives of the world whose members go out enciphered. Each service makes its own keys, so the build can't
// do it.
#pragma once

#include "engine/files/files.h"

namespace cloud {

// Where an archive has characters that move ("skeleton.json", but for those below "spine_example"), writes a
// copy that holds "skeleton" in its place; else there is no copy afterwards. False when it could not be done;
// the log says why.
bool encipherCharacters(const engine::Path& archive, const engine::Path& copy, const std::string& key);

// The same for the pictures: "cow.png" becomes "cow.pnge". The desktop build wants its packs so.
bool encipherPictures(const engine::Path& archive, const engine::Path& copy, const std::string& key);

}  // namespace cloud
