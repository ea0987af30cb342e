#include "app/page_cipher.h"

namespace app {

bool encipher(const Path& from, const Path& to) {
  auto plain = readFile(from);
  return plain && writeFile(to, encryptDes(*plain, setting("pageKey")));
}

bool decipher(const Path& from, const Path& to) {
  auto enciphered = readFile(from);
  auto plain = enciphered ? decryptDes(*enciphered, setting("pageKey")) : std::nullopt;
  return plain && writeFile(to, *plain);
}

}  // namespace app
