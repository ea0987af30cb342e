// Whole files under the page key: pictures of packs, and the pages of the offline edition. An enciphered file
// has the plain one's name with an "e" behind it.
#pragma once

#include "app/fields.h"

namespace app {

// From one file to another. False: nothing has changed.
bool encipher(const Path& from, const Path& to);
bool decipher(const Path& from, const Path& to);

}  // namespace app
