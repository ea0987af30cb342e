// A voice that reads words aloud where no recording has them.
#pragma once

#include "engine/base/base.h"

namespace engine {

// Says it in English, in a moment. Without the speech program nothing is heard, and the log says so.
void speak(std::string words);

}  // namespace engine
