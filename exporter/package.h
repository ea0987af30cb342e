// Exports the open book for the store.
#pragma once

#include "exporter/book.h"

namespace exporter {

// Writes two files into the book's folder and returns their paths: `<folder>-bk.zip`, the package that
// readers download, and `<folder>-ic.jpg`, its cover in the store.
std::vector<files::path> exportForStore(const files::path& folder);

}  // namespace exporter
