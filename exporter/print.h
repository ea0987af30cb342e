// Exports the open book for a printer.
#pragma once

#include "exporter/book.h"

namespace exporter {

// Writes a PDF file with the cover and all pages, each a square of 21 cm with 300 dots per inch.
void exportForPrint(const files::path& pdf);

}  // namespace exporter
