// Hit testing: which objects a finger touches.
#pragma once

#include "engine/stage/object.h"

namespace engine {

std::vector<Object> hitTest(double x, double y);  // the objects there that take touches, topmost first
Object listenerAt(double x, double y);            // the topmost of them; empty if there is none
bool isButton(const Object& object);

// Returns the point of the object that is nearest to (x, y).
std::pair<double, double> nearestOn(const Object& object, double x, double y);
// Returns whether the object can be touched at its point nearest to (x, y): it isn't hidden or covered there.
bool isReachable(const Object& object, double x, double y);

}  // namespace engine
