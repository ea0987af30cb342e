// Encrypts and decrypts whole files with the key in the setting "pageKey". In the desktop build, asset
// pictures are encrypted.
#pragma once

#include "app/globals.h"

namespace app::creator::decryptfile {

// Paths are relative to the documents folder. Returns false, with nothing changed, on failure.
bool encryptFile(const std::string& from, const std::string& to);
bool decryptFile(const std::string& from, const std::string& to);
// The app doesn't use the next two functions.
inline bool encryptZip(const std::string& from, const std::string& to) { return encryptFile(from, to); }
bool decryptZip(const std::string& from, const std::string& to);  // also deletes `from`

// Returns `picture`. If only its encrypted copy exists, decrypts it first.
Path decryptedPicture(const Path& picture);

}  // namespace app::creator::decryptfile
