// The child's own face in a book: places for photos in the open frame, a camera or a chooser, and a ring to
// cut the face out with. The places live in `userImageData`. ImageHandler/ holds the code: slots.cpp begins.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::ImageHandler {

void init(const Effect& effect);
void removeAll();  // also in the middle of anything
bool isBusy();     // the child takes, cuts or removes a photo

}  // namespace app::Reader::ImageHandler
