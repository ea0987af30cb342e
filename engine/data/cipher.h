// Encryption, hashes and encodings for the app's files and requests. Their formats require DES, MD5 and
// SHA-1, which are weak: use other methods for anything new.
#pragma once

#include "engine/base/base.h"

namespace engine {

// DES in CBC mode with standard padding. The key and the IV are derived from the key text as in
// OpenSSL's EVP_BytesToKey with MD5, no salt and one round.
Bytes encryptDes(std::string_view plain, std::string_view key);
// Returns nothing if the length or the padding is wrong. With a wrong key, the padding is
// nearly always wrong. Detects no other damage.
std::optional<Bytes> decryptDes(std::string_view encrypted, std::string_view key);

Bytes hmacSha1(std::string_view key, std::string_view text);  // 20 raw bytes
Bytes md5(std::string_view text);                             // 16 raw bytes
std::string hex(std::string_view bytes);

std::string toBase64(std::string_view bytes);            // with padding, without line breaks
std::optional<Bytes> fromBase64(std::string_view text);  // ignores whitespace

std::string randomText(int length);  // letters and digits that nobody can predict, so they can be a key

}  // namespace engine
