// Sprite sheets: pictures that contain frames of equal size, row by row, which are played in sequences.
//
//   auto burst = sprite(folder / "burst.png", 128, 128).at(x, y);
//   burst.onEnd([=] { burst.hide(); }).play({.time = 600ms, .runs = 1});
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Sequence {
  std::vector<int> frames{};  // numbered from 1, in playing order; empty: all
  Ms time = 1000ms;           // of one run
  int runs = 0;               // 0: endless
};

class Sprite : public Object {
 public:
  Sprite() = default;
  Sprite(const Object& object) : Object(object) {}

  const Sprite& play(Sequence sequence = {}) const;  // starts over if it is already playing
  const Sprite& stop() const;                        // at the current frame
  const Sprite& frame(int number) const;
  int frame() const;
  bool playing() const;
  const Sprite& onEnd(std::function<void()> ended) const;  // called after the last run of each play()
};

// `frames`: the number of frames in the sheet; 0: as many as fit.
Sprite sprite(const Path& sheet, double frameWidth, double frameHeight, int frames = 0);

}  // namespace engine
