// Plays a script of animated characters on a book's page: they appear, move, start each other and leave.
#pragma once

#include "app/Reader/effect.h"

namespace app::spineHandler {

// Adds cues to the script and starts those marked "onStart". A cue can start any other cue by its id.
void initialize(const std::vector<Reader::Attributes>& cues);
void stop();  // removes all characters

// Whether a character is paused until its delayed move begins. The module spineHandler1 sets this to false,
// but no screen loads it.
inline bool freezesBeforeMove = true;

}  // namespace app::spineHandler
