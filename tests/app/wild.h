// A monkey test: touches random objects on the screen.
#pragma once

#include "tests/support/inside.h"

// Touches a random visible object whose picture or text contains `among`, or sometimes swipes between random
// places. Then waits a random time.
inline void touchSomething(const std::string& among = "") {
  using namespace engine;
  auto all = inside::allObjects();
  std::erase_if(all, [&](const ObjectSnapshot& object) {
    return !object.onScreen || object.covered || object.width > 600 ||
           object.content.find(among) == std::string::npos;
  });
  if (random(1, 10) == 1 || all.empty()) {
    inside::drag({{random(0, 1023), random(0, 683)}, {random(0, 1023), random(0, 683)}}, 100ms);
  } else {
    const Box& box = all[random(0, int(all.size()) - 1)].bounds;
    inside::touch((box.left + box.right) / 2, (box.top + box.bottom) / 2);
  }
  runPosted();
  inside::advance(Ms(random(0, 1) ? 10 : 400));
  if (waitForPosted(Ms(random(0, 10)))) runPosted();
}
