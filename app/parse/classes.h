// Whether the class of a tile is still there. Its teacher may have deleted it on another device, and opened a
// new one with its code: the tile, the course and the works that are here are still those of the older one.
// classrooms.cpp finds it out, since it fetches the courses.
#pragma once

#include "app/parse/chain.h"

namespace app {

struct ClassNow {
  enum { open, renewed, closed, notKnown } state = open;
  std::string message = "";  // to whoever is signed in, unless it is open
};

// Asked before works go either way. Who belongs to the new class, too, goes on with that: its course is
// fetched, and the tile is its own from then on. `failed` begins the message when nobody answers; "": then
// there is none.
cloud::Awaited<ClassNow> classNow(const engine::Json& session, const std::string& classcode,
                                  const std::string& failed);

}  // namespace app
