#include "app/creator/decryptfile.h"

#include <filesystem>

#include "app/page_cipher.h"

namespace app::creator::decryptfile {
namespace {

bool checkExists(const char* kind, const Path& file) {
  if (fileExists(file)) return true;
  print(kind + " file doesn't exist "s + fullPath(file).value_or(file.name));
  return false;
}

}  // namespace

bool encryptFile(const std::string& from, const std::string& to) {
  return checkExists("Plain", documents / from) && encryptWithPageKey(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return checkExists("Encrypted", documents / from) && decryptWithPageKey(documents / from, documents / to);
}
Path decryptedPicture(const Path& picture) {
  const Path encryptedCopy = picture.base / (picture.name + "e");
  if (!fileExists(picture) && fileExists(encryptedCopy)) decryptWithPageKey(encryptedCopy, picture);
  return picture;
}
bool decryptZip(const std::string& from, const std::string& to) {
  if (!decryptFile(from, to)) return false;
  std::error_code error;
  if (!std::filesystem::equivalent(*fullPath(documents / from), *fullPath(documents / to), error))
    removeFile(documents / from);
  return true;
}

}  // namespace app::creator::decryptfile
