// One voice at a time.
#pragma once

#include "engine/sound/sound.h"

namespace engine {

// What the child has asked for comes first: until it has ended all else is soft, and one that came first
// before it has had its turn. inFront(play("moo.mp3"))
Voice inFront(Voice voice);

}  // namespace engine
