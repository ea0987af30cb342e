// Text-to-speech for words that have no recording.
#pragma once

#include <functional>

#include "engine/files/files.h"

namespace engine {

// Speaks the words in English. As soon as the sound file is ready, `play` gets it; afterwards it is deleted.
// If the speech program is missing, logs one line and plays nothing.
void speak(std::string words, std::function<void(const Path& file)> play);

}  // namespace engine
