// Texts: one line, or wrapped at a width. UTF-8 in any script. A line is 1.2 times its size high.
#pragma once

#include "engine/stage/object.h"

namespace engine {

enum class Align { left, centre, right };

struct TextStyle {
  double size = 16;
  double width = 0;  // wraps there, and is that wide; 0: one line
  Colour colour = white;
  bool bold = false;
  Align align = Align::left;
};

class Text : public Object {
 public:
  Text() = default;
  Text(const Object& object) : Object(object) {}  // on another kind of object the calls below do nothing

  const std::string& text() const;
  const Text& text(std::string value) const;  // grows about its anchor
  const Text& colour(Colour colour) const;
  const Text& textSize(double size) const;
};

Text text(std::string value, TextStyle style = {});

// Measured right at once, the same on every run and at every zoom.
struct TextSize {
  double width = 0, height = 0;
};
TextSize measure(std::string_view value, const TextStyle& style = {});
// The style in letters so small that the text gets no higher than this.
TextStyle fitting(std::string_view value, TextStyle style, double height);

std::string lowerCase(std::string_view text);  // in any script

}  // namespace engine
