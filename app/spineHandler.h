// Plays a script of animated characters on a book's page: they appear, move, start each other and leave.
#pragma once

#include "app/Reader/effect.h"

namespace app::spineHandler {

// Adds cues to the script and starts those marked "onStart". A cue can start any other cue by its id.
void initialize(const std::vector<Reader::Attributes>& cues);
void stop();  // removes all characters

// Whether a character is paused until its delayed move begins. False in the second form of the script, which
// no book loads.
inline bool freezesBeforeMove = true;

}  // namespace app::spineHandler
