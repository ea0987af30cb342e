// A layer to paint on with the finger. What is painted stays in it as a picture: thousands of strokes stay
// fast.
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
  bool erases = false;  // takes away what is in the layer, and nothing beneath it
};

class Drawing : public Object {
 public:
  Drawing() = default;
  Drawing(const Object& object) : Object(object) {}

  // Places count in the layer's own units, from its top left corner.
  const Drawing& dot(double x, double y, Pen pen) const;                             // as wide as the pen
  const Drawing& stroke(double x1, double y1, double x2, double y2, Pen pen) const;  // with round ends
  const Drawing& line(double x1, double y1, double x2, double y2, Pen pen) const;    // with flat ends

  // Paints an object into the layer, as it stands there with its blending and its filter, and removes it. A
  // soft-edged picture with Blend::erase rubs out softly.
  const Drawing& add(const Object& object) const;
  const Drawing& clear() const;
};
Drawing drawing(double width, double height);

}  // namespace engine
