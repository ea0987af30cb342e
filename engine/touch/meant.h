// Whether a finger means what it meets: a child that goes on tapping means what was there before.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// For what deletes, leaves or asks, and for what a screen shows where another one was touched. When it comes
// up where a finger is busy, that finger is ignored there until it has rested for a second. Gives the object
// back.
Object mustBeMeant(const Object& object);

// The same for two seconds of tapping, for a way back: it comes up where the last one stood, and a child who
// taps on wants to go on.
Object mustBeMeantAtFirst(const Object& object);

void restFingers();  // as if none had been busy of late, for tests

}  // namespace engine
