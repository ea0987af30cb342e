// The class of a tile, and whether it is still there. Its teacher may have deleted it on another device, and
// opened a new one with its code: the tile, the course and the works that are here are still those of the
// older one.
#pragma once

#include "app/parse/chain.h"

namespace app {

engine::Json classroomRecord(const engine::Json& object);  // what a tile keeps of the services' object

// The class that has this code here; "" when none has. By now another one may have it, opened on the
// teacher's other tablet.
std::string classOfTile(const std::string& classcode);

struct ClassNow {
  enum { open, renewed, closed, notKnown } state = open;
  std::string message = "";  // to whoever is signed in, unless it is open
};

// Asked before works go either way. Who belongs to the new class, too, goes on with that: its course is
// fetched, and the tile is its own from then on. `failed` begins the message when nobody answers; "": then
// there is none.
cloud::Awaited<ClassNow> classNow(engine::Json session, std::string classcode, std::string failed);

}  // namespace app
