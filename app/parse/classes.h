// The app shows each school class of the user as a tile. The teacher may have deleted a class on another
// device and created a new one with the same code. Then the tile, the course and the works on this device
// still belong to the old class. `refreshClass` finds this out.
#pragma once

#include "app/parse/tasks.h"

namespace app {

engine::Json classroomRecord(const engine::Json& object);  // the fields that a tile stores

// Returns the objectId of the class that has this code on this device, or "". On the services the code may
// belong to a newer class by now.
std::string tileClassId(const std::string& classcode);

struct ClassState {
  enum { open, replaced, closed, unknown } state = open;
  std::string message = "";  // for the signed-in user; empty if the class is open
};

// Looks up the class of a tile, and updates this device if the class was deleted:
// - If the user belongs to a new class with the same code, downloads its course, and turns the tile into that
//   of the new class. A pupil can then hand in all works again.
// - Otherwise resets the pupil's works that wait for an answer, so that they can be handed in again.
// If the class can't be looked up, the result's message is "ERROR - ", `failed` and the reason. The message
// is empty if `failed` is empty.
cloud::Task<ClassState> refreshClass(engine::Json session, std::string classcode, std::string failed);

}  // namespace app
