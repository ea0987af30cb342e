#include "app/creator/decryptfile.h"

#include <filesystem>

#include "app/page_cipher.h"

namespace app::creator::decryptfile {
namespace {

bool isThere(const char* kind, const Path& file) {
  if (fileExists(file)) return true;
  print(kind + " file doesn't exist "s + onDisk(file).value_or(file.name));
  return false;
}

}  // namespace

bool encryptFile(const std::string& from, const std::string& to) {
  return isThere("Plain", documents / from) && encipher(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return isThere("Encrypted", documents / from) && decipher(documents / from, documents / to);
}
Path deciphered(const Path& picture) {
  const Path twin = picture.base / (picture.name + "e");
  if (!fileExists(picture) && fileExists(twin)) decipher(twin, picture);
  return picture;
}
bool decryptZip(const std::string& from, const std::string& to) {
  if (!decryptFile(from, to)) return false;
  std::error_code error;
  if (!std::filesystem::equivalent(*onDisk(documents / from), *onDisk(documents / to), error))
    removeFile(documents / from);
  return true;
}

}  // namespace app::creator::decryptfile
