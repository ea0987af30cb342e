#include "app/EncryptionNDecryptionHandler.h"

#include "app/page_cipher.h"

namespace app {

std::string DesktopCipher::encryptedXml(std::string_view plain) const {
  return toBase64(encryptDes(plain, setting("desktopXmlKey")));
}

std::optional<bool> DesktopCipher::encryptXmlData(const std::string& path, Base base) const {
  if (isOlder_) print("xmlName = " + path);
  auto plain = readFile(base / path);
  if (!plain) return std::nullopt;
  bool written = writeFile(base / path, encryptedXml(*plain));
  if (isOlder_ && !written)
    print("encryptJsonData: Global App Data file write failed. Should not happen....");
  return written;
}

std::optional<std::string> DesktopCipher::decryptXmlData(const std::string& path, Base base) const {
  if (isOlder_) print("decryptXmlData xmlName = " + path);
  auto text = readFile(base / path);
  auto cipherText = text ? fromBase64(*text) : std::nullopt;
  return cipherText ? decryptDes(*cipherText, setting("desktopXmlKey")) : std::nullopt;
}

void DesktopCipher::EncryptPages(const std::string& folder, Base base) const {
  const Path pages = base / (folder + "/pages");
  for (auto& name : listFolder(pages)) {
    if (!name.ends_with(".png") && !name.ends_with(".jpg")) continue;
    // Delete the plain page only when its encrypted copy is complete.
    if (encryptWithPageKey(pages / name, pages / (name + "e"))) removeFile(pages / name);
  }
  if (bookEncryptCallback && !isOlder_) bookEncryptCallback(folder, base);
}

bool DesktopCipher::DecryptPages(const std::string& encrypted, const std::string& plain, Base base) const {
  return !isOlder_ && decryptWithPageKey(base / encrypted, base / plain);
}

}  // namespace app
