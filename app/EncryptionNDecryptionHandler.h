// The desktop build's cipher for project files and the page images of a book folder.
#pragma once

#include "app/fields.h"

namespace app {

class DesktopCipher {
 public:
  // The older one, which no screen uses, prints what it works on, tells nobody when a book's pages are done,
  // and deciphers no pages.
  explicit constexpr DesktopCipher(bool isOlder = false) : isOlder_(isOlder) {}

  std::string encryptedXml(std::string_view plain) const;  // as such a file holds it
  // True when the file now holds its enciphered text; none when it can't be opened.
  std::optional<bool> encryptXmlData(const std::string& path, Base base = caches) const;
  std::optional<std::string> decryptXmlData(const std::string& path, Base base = caches) const;
  void EncryptPages(const std::string& folder, Base base = caches) const;
  bool DecryptPages(const std::string& encrypted, const std::string& plain, Base base = caches) const;

 private:
  bool isOlder_;
};

// Told when a book's pages are enciphered.
inline std::function<void(const std::string& folder, Base base)> bookEncryptCallback;

inline constexpr DesktopCipher desktopCipher, olderDesktopCipher{true};

}  // namespace app
