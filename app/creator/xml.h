// The app's XML readers: the creator's looks among the documents unless told otherwise. On the desktop build
// both decipher first.
#pragma once

#include "app/fields.h"

namespace app::creator {

// The file's text, deciphered when it has to be.
std::optional<std::string> loadXmlText(const std::string& file, Base base = documents);

// The root element; nothing when the file is missing or can't be read.
std::optional<xmlNode> loadXml(const std::string& file, Base base = documents);

}  // namespace app::creator

namespace app::Reader {

// The reader's twin, which looks among the downloaded books.
inline std::optional<xmlNode> loadXml(const std::string& file, Base base = caches) {
  return creator::loadXml(file, base);
}

}  // namespace app::Reader
