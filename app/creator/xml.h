// Reads the app's XML files, on the desktop build also encrypted ones.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Returns the file's text, decrypted if necessary.
std::optional<std::string> loadXmlText(const std::string& file, Base base = documents);

// Returns the root element, or nothing if the file is missing or can't be parsed.
std::optional<xmlNode> loadXml(const std::string& file, Base base = documents);

}  // namespace app::creator

namespace app::Reader {

// The same for the reader, whose downloaded books are in `caches`. No screen uses this function.
inline std::optional<xmlNode> loadXml(const std::string& file, Base base = caches) {
  return creator::loadXml(file, base);
}

}  // namespace app::Reader
