// Plays a script of characters on a book's page: they appear, move, hand over to each other and leave.
#pragma once

#include "app/Reader/effect.h"

namespace app::spineHandler {

// Adds cues to the script, and starts those that begin with it. Any cue can start any other by its id.
void initialize(const std::vector<Reader::Attributes>& cues);
void stop();  // all characters leave

// Characters stand still until their delayed move begins. In the script's second form, which no book loads,
// they play on.
inline bool freezesBeforeMove = true;

}  // namespace app::spineHandler
