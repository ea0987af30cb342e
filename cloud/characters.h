// Characters that move: the skeletons in packs and books are enciphered under a key that each service makes
// for itself, so the build can't do it.
#pragma once

#include "engine/files/files.h"

namespace cloud {

// Where an archive has any "skeleton.json", but for those below "spine_example", writes a copy that holds
// "skeleton" in its place; else there is none afterwards. False when it could not be done; the log says why.
bool encipherCharacters(const engine::Path& archive, const engine::Path& copy, const std::string& key);

}  // namespace cloud
