// The pages of the offline edition, under the page key.
#pragma once

#include "app/fields.h"

namespace app::Reader::decryptfile {

bool encryptFile(const std::string& from, const std::string& to);  // among the documents
bool decryptFile(const std::string& from, const std::string& to);  // among the books

}  // namespace app::Reader::decryptfile
