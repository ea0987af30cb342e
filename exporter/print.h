// The open book for a printer.
#pragma once

#include "exporter/book.h"

namespace exporter {

// A PDF file of the cover and all pages, each a square of 21 cm with 300 dots an inch.
void exportForPrint(const files::path& pdf);

}  // namespace exporter
