// Encrypts and decrypts the pages of the offline edition with the page key.
#pragma once

#include "app/globals.h"

namespace app::Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to);  // below `documents`
bool decryptFile(const std::string& from, const std::string& to);  // below `readerFilesPath`

}  // namespace app::Reader::decryptfile
