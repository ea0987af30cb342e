// A layer to paint on with the finger: thousands of strokes stay fast, since each is painted into it once.
#pragma once

#include "engine/stage/object.h"

namespace engine {

class Drawing : public Object {
 public:
  Drawing() = default;
  Drawing(const Object& object) : Object(object) {}
  // Places count in the layer's own units, from its top left corner.
  Drawing& dot(double x, double y, double radius, Colour colour);
  Drawing& stroke(double x1, double y1, double x2, double y2, double width,
                  Colour colour);  // with round ends
  Drawing& stamp(const Path& picture, double x, double y, double width, double height, Colour tint = white,
                 Blend blend = Blend::normal);  // Blend::erase with a soft-edged picture rubs out softly
  Drawing& erase(double x, double y, double radius);
  Drawing& clear();
};
Drawing drawing(double width, double height);

// ---- Pictures out ----
struct Saving {
  std::optional<Box> area{};  // of the canvas; none: what the object covers
  bool sharp = false;         // at the screen's resolution; else one pixel a unit
};
[[nodiscard]] bool savePicture(const Object& object, const Path& file, Saving how = {});  // masks honoured
[[nodiscard]] bool saveScreen(const Path& file, Saving how = {});
[[nodiscard]] bool saveToLibrary(const Object& object,
                                 Saving how = {});  // the user's own pictures; an empty object: the screen

}  // namespace engine
