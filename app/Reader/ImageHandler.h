// Photo slots in the open frame of a book. The child takes or chooses a photo, crops the face with a ring,
// and the face appears in the slot. The slots are stored in `userImageData`. The code is in ImageHandler/,
// starting with slots.cpp.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::ImageHandler {

void init(const Effect& effect);
void removeAll();  // safe at any time, also while a photo is being taken
bool isBusy();     // whether the child is taking, cropping or removing a photo

}  // namespace app::Reader::ImageHandler
