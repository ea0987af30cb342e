// An MP3 file can begin with a Xing header, which contains the length of the sound. Without this header the
// decoder guesses the length from the file size, and would end some sounds too early.
#pragma once

#include "engine/sound/samples.h"

namespace engine {

// If an MP3 file lacks this header, counts its frames and stores a new header in `file.missingHeader`.
void addMissingLength(SoundFile& file);

}  // namespace engine
