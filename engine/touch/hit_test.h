// Hit testing, for objects that have to keep clear of others.
#pragma once

#include "engine/stage/object.h"

namespace engine {

Object listenerAt(double x, double y);  // the topmost object there that takes touches; empty if there is none
bool isButton(const Object& object);

}  // namespace engine
