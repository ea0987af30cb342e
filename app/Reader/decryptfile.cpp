#include "app/Reader/decryptfile.h"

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

namespace Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to) {
  return fileExists(documents / from) && encipher(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return fileExists(readerFilesPath / from) && decipher(readerFilesPath / from, readerFilesPath / to);
}

}  // namespace Reader::decryptfile
}  // namespace app
