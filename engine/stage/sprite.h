// Sprite sheets: frames of one size that stand in one picture, in reading order, and play in sequences.
//
//   auto burst = sprite(folder / "burst.png", 128, 128).at(x, y);
//   burst.onEnd([=] { burst.hide(); }).play({.time = 600ms, .runs = 1});
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Sequence {
  std::vector<int> frames{};  // from 1 on, in the order in which they show; empty: all
  Ms time = 1000ms;           // of one run
  int runs = 0;               // 0: without end
};

class Sprite : public Object {
 public:
  Sprite() = default;
  Sprite(const Object& object) : Object(object) {}

  const Sprite& play(Sequence sequence = {}) const;  // from its first frame, also when it plays already
  const Sprite& stop() const;                        // where it is
  const Sprite& frame(int number) const;
  int frame() const;
  bool playing() const;
  const Sprite& onEnd(std::function<void()> ended) const;  // after each last run
};

// `frames`: how many of the sheet's places are in use; 0: all.
Sprite sprite(const Path& sheet, double frameWidth, double frameHeight, int frames = 0);

}  // namespace engine
