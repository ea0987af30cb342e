// Text-to-speech for words that have no recording.
#pragma once

#include <functional>

#include "engine/files/files.h"

namespace engine {

// Synthesizes the words in English, and calls `play` with the sound file, which is deleted when `play`
// returns. If the speech program is missing, logs one line and plays nothing.
void synthesizeSpeech(std::string words, std::function<void(const Path& file)> play);

}  // namespace engine
