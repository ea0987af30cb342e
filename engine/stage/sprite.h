// Sprite sheets: frames cut from one picture in reading order, played in sequences.
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Sequence {
  std::vector<int> frames;  // from 1 on, in the order in which they show; empty: all
  Ms time = 1000ms;         // of one run
  int runs = 0;             // 0 without end
};

class Sprite : public Object {
 public:
  Sprite() = default;
  Sprite(const Object& object) : Object(object) {}
  Sprite& play(Sequence sequence = {});
  Sprite& stop();
  Sprite& frame(int number);
  int frame() const;
  bool playing() const;
  Sprite& onEnd(std::function<void()> ended);  // after the last run
};
Sprite sprite(const Path& sheet, double frameWidth, double frameHeight, int frames = 0);

}  // namespace engine
