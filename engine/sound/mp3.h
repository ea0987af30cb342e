// An mp3 tells its length in a frame of its own before the first sound. Not every one has it, and a guess
// from its size would break it off too early.
#pragma once

#include "engine/sound/samples.h"

namespace engine {

// Puts that frame, made from a count of the real ones, before the sound of a file that lacks it.
void addMissingLength(SoundFile& file);

}  // namespace engine
