// Whole files under the page key: the desktop build's asset pictures.
#pragma once

#include "app/fields.h"

namespace app::creator::decryptfile {

// From one file of the documents to another. False: nothing has changed.
bool encryptFile(const std::string& from, const std::string& to);
bool decryptFile(const std::string& from, const std::string& to);
inline bool encryptZip(const std::string& from, const std::string& to) { return encryptFile(from, to); }
bool decryptZip(const std::string& from, const std::string& to);  // the source goes

// The picture itself: where only its enciphered twin is there, that one is deciphered first.
Path deciphered(const Path& picture);

}  // namespace app::creator::decryptfile
