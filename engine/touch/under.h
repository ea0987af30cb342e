// What a finger would meet, for what wants to keep out of its way.
#pragma once

#include "engine/stage/object.h"

namespace engine {

Object listenerAt(double x, double y);  // the topmost thing there that takes touches; empty: there is none
bool isButton(const Object& object);

}  // namespace engine
