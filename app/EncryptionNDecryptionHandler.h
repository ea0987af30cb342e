// The encryption of the desktop build's project files. `DesktopCipher` can also encrypt the page images in a
// book folder, but the app doesn't use this.
#pragma once

#include "app/globals.h"

namespace app {

class DesktopCipher {
 public:
  // `isOlder`: an older version, which no screen uses. It logs the names of XML files, doesn't call
  // `bookEncryptCallback` and can't decrypt pages.
  explicit constexpr DesktopCipher(bool isOlder = false) : isOlder_(isOlder) {}

  std::string encryptedXml(std::string_view plain) const;  // encrypts the content of a file
  // Encrypts a file in place. Returns nullopt if the file can't be read, and false if it can't be written.
  std::optional<bool> encryptXmlData(const std::string& path, Base base = caches) const;
  std::optional<std::string> decryptXmlData(const std::string& path, Base base = caches) const;
  void EncryptPages(const std::string& folder, Base base = caches) const;
  // Decrypts one page image into the file `plain`.
  bool DecryptPages(const std::string& encrypted, const std::string& plain, Base base = caches) const;

 private:
  bool isOlder_;
};

// If this is set, `EncryptPages` calls it at the end. The app doesn't set it.
inline std::function<void(const std::string& folder, Base base)> bookEncryptCallback;

inline constexpr DesktopCipher desktopCipher, legacyDesktopCipher{true};

}  // namespace app
