// Encrypts whole files with the page key: pictures of packs, and pictures of a book's pages. The name of an
// encrypted file is the original name plus "e".
#pragma once

#include "app/globals.h"

namespace app {

// Both functions read `from` and write the result to `to`. If that fails, they return false and leave `to`
// unchanged.
bool encryptWithPageKey(const Path& from, const Path& to);
bool decryptWithPageKey(const Path& from, const Path& to);

}  // namespace app
