// A voice that reads words aloud where no recording has them.
#pragma once

#include <functional>

#include "engine/files/files.h"

namespace engine {

// Says it in English, in a moment: `play` gets the file, which then goes. Without the speech program nothing is
// heard, and the log says so.
void speak(std::string words, std::function<void(const Path& file)> play);

}  // namespace engine
