// Checks whether the class behind a tile on this device still exists. Its teacher may have deleted it on
// another device and created a new class with the same code. The tile, the course and the works on this
// device then still belong to the old class.
#pragma once

#include "app/parse/tasks.h"

namespace app {

engine::Json classroomRecord(const engine::Json& object);  // the fields that a tile stores

// Returns the objectId of the class that has this code on this device, or "". On the services the code may
// belong to a newer class by now.
std::string tileClassId(const std::string& classcode);

struct ClassState {
  enum { open, renewed, closed, notKnown } state = open;
  std::string message = "";  // for the signed-in user; empty if the class is open
};

// Has to be called before works are uploaded or downloaded. If a new class has replaced this one, and the
// user belongs to it, downloads its course and turns the tile into the tile of the new class. `failed` begins
// the message if the request fails; with "" there is no message then.
cloud::Task<ClassState> checkClass(engine::Json session, std::string classcode, std::string failed);

}  // namespace app
