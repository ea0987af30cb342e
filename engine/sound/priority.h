// Priority for the sounds that respond to a child's touch.
#pragma once

#include "engine/sound/sound.h"

namespace engine {

// Gives a voice priority until it ends: all other sounds become soft, and an older voice with priority
// becomes silent. Example: `prioritize(play("moo.mp3"))`
Voice prioritize(Voice voice);

}  // namespace engine
