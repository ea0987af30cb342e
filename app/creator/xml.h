// The creator's XML reader: reads from the documents unless told otherwise, and deciphers first on the
// desktop build.
#pragma once

#include "app/fields.h"

namespace app::creator {

// The root element; nothing when the file is missing or can't be read.
std::optional<xmlNode> loadXml(const std::string& file, Base base = documents);

}  // namespace app::creator
