#include "app/page_cipher.h"

namespace app {

bool encryptWithPageKey(const Path& from, const Path& to) {
  auto plain = readFile(from);
  return plain && writeFile(to, encryptDes(*plain, setting("pageKey")));
}

bool decryptWithPageKey(const Path& from, const Path& to) {
  auto cipherText = readFile(from);
  auto plain = cipherText ? decryptDes(*cipherText, setting("pageKey")) : std::nullopt;
  return plain && writeFile(to, *plain);
}

}  // namespace app
