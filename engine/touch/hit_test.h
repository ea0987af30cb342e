// Hit testing: which objects a finger touches.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Returns the objects at this point that have a listener or swallow touches, topmost first.
std::vector<Object> hitTest(double x, double y);
Object listenerAt(double x, double y);  // the first object in this list; empty if there is none
bool isButton(const Object& object);

// Returns the point of the object that is nearest to (x, y).
std::pair<double, double> nearestOn(const Object& object, double x, double y);
// Returns whether the object can be touched at its point nearest to (x, y): it isn't hidden or covered there.
bool isReachable(const Object& object, double x, double y);

}  // namespace engine
