// A layer for drawing with the finger. All strokes are painted into one picture, so that thousands of them
// stay fast.
//
//   auto layer = drawing(750, 430).at(512, 372);
//   paper.onTouch([=](const Touch& touch) {
//     auto [x, y] = layer.fromCanvas(touch.x, touch.y);
//     if (touch.moved()) layer.stroke(last.x, last.y, x, y, {.width = 18, .colour = paint});
//     last = {x, y};
//   });
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Pen {
  double width = 10;
  Colour colour = white;
  bool erases = false;  // erases from this layer only, not from what is below it
};

class Drawing : public Object {
 public:
  Drawing() = default;
  Drawing(const Object& object) : Object(object) {}

  // Coordinates are in the layer's own units, from its top left corner.
  const Drawing& dot(double x, double y, Pen pen) const;                             // as wide as the pen
  const Drawing& stroke(double x1, double y1, double x2, double y2, Pen pen) const;  // with round ends
  const Drawing& line(double x1, double y1, double x2, double y2, Pen pen) const;    // with flat ends

  // Paints an object into the layer, with its blend mode and filter, and removes the object. A soft-edged
  // picture with Blend::erase is a soft eraser.
  const Drawing& add(const Object& object) const;
  const Drawing& clear() const;
};
Drawing drawing(double width, double height);

}  // namespace engine
