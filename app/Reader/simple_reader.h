// The reading screen: a book page by page, and frame by frame with its narration. Enter it with `folderName`,
// `bookType`, `bookObjectId` and `output` set.
#pragma once

#include "app/fields.h"

namespace app::Reader::simple_reader {

void create();
void exit();

}  // namespace app::Reader::simple_reader
