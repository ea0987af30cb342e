#include "app/creator/decryptfile.h"

#include <filesystem>

namespace app {
namespace {

bool encipher(const Path& from, const Path& to) {
  auto plain = readFile(from);
  return plain && writeFile(to, encryptDes(*plain, setting("pageKey")));
}

bool decipher(const Path& from, const Path& to) {
  auto enciphered = readFile(from);
  auto plain = enciphered ? decryptDes(*enciphered, setting("pageKey")) : std::nullopt;
  return plain && writeFile(to, *plain);
}

bool isThere(const char* kind, const Path& file) {
  if (fileExists(file)) return true;
  print(kind + " file doesn't exist "s + onDisk(file).value_or(file.name));
  return false;
}

}  // namespace

namespace creator::decryptfile {

bool encryptFile(const std::string& from, const std::string& to) {
  return isThere("Plain", documents / from) && encipher(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return isThere("Encrypted", documents / from) && decipher(documents / from, documents / to);
}
Path deciphered(const Path& picture) {
  const Path twin = picture.base / (picture.name + "e");
  if (!fileExists(picture) && fileExists(twin)) app::decipher(twin, picture);
  return picture;
}
bool decryptZip(const std::string& from, const std::string& to) {
  if (!decryptFile(from, to)) return false;
  std::error_code error;
  if (!std::filesystem::equivalent(*onDisk(documents / from), *onDisk(documents / to), error))
    removeFile(documents / from);
  return true;
}

}  // namespace creator::decryptfile

namespace Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to) {
  return fileExists(documents / from) && encipher(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return fileExists(readerFilesPath / from) && decipher(readerFilesPath / from, readerFilesPath / to);
}

}  // namespace Reader::decryptfile
}  // namespace app
