// Protection against accidental taps. If a new object appears while a child is tapping quickly, the next taps
// are still meant for the objects that were there before.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Ignores accidental taps on an object. If the object appears where a finger is tapping, it ignores the
// finger until the finger has paused for a second. For buttons that delete, leave or ask something, and for
// objects that appear where another one was touched. Returns the object.
Object ignoreAccidentalTaps(const Object& object);

// The same, but after two seconds of continued tapping the taps count. For a back button: it appears where
// the previous screen's back button was, and a child who continues to tap wants to go further back.
Object ignoreAccidentalTapsAtFirst(const Object& object);

void forgetRecentTaps();  // forgets all recent taps, for tests

// ---- For the delivery of touches ----

// Called when a finger goes down. Returns whether its press on `target` is deliberate, not an accidental tap.
// Also remembers the press, to recognize accidental taps that follow at the same spot.
bool isDeliberatePress(const Object& target, int finger, double x, double y);
void noteLift(int finger);  // called when the finger goes up

}  // namespace engine
