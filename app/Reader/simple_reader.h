// The reading screen: shows a book page by page, or frame by frame with narration. Before it opens,
// `folderName`, `bookType`, `bookObjectId` and `course::output` have to be set.
#pragma once

#include "app/globals.h"

namespace app::Reader::simple_reader {

void create();
void exit();

}  // namespace app::Reader::simple_reader
