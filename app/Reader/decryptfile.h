// In the offline edition of the app, the pictures of a book's pages are encrypted files. These functions
// encrypt and decrypt one such file.
#pragma once

#include "app/globals.h"

namespace app::Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to);  // both paths are below `documents`
bool decryptFile(const std::string& from, const std::string& to);  // both paths are below `readerFilesPath`

}  // namespace app::Reader::decryptfile
