#include "app/Reader/decryptfile.h"

#include "app/page_cipher.h"

namespace app::Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to) {
  return fileExists(documents / from) && encryptWithPageKey(documents / from, documents / to);
}
bool decryptFile(const std::string& from, const std::string& to) {
  return fileExists(readerFilesPath / from) &&
         decryptWithPageKey(readerFilesPath / from, readerFilesPath / to);
}

}  // namespace app::Reader::decryptfile
