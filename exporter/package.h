// What the store needs of the open book.
#pragma once

#include "exporter/book.h"

namespace exporter {

// Puts `<folder>-bk.zip`, the package that readers download, and `<folder>-ic.jpg`, its cover on the shelves,
// into the book's folder. Gives both files.
std::vector<files::path> exportForStore(const files::path& folder);

}  // namespace exporter
