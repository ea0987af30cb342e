// Texts in any script, as UTF-8. They can wrap at a width. The line height is 1.2 times the text size.
#pragma once

#include "engine/stage/object.h"

namespace engine {

enum class Align { left, centre, right };

struct TextStyle {
  double size = 16;
  double width = 0;  // the text's width, at which it wraps; 0: it doesn't wrap
  Colour colour = white;
  bool bold = false;
  Align align = Align::left;
};

class Text : public Object {
 public:
  Text() = default;
  Text(const Object& object) : Object(object) {}  // if it isn't a text, the functions below do nothing

  const std::string& text() const;
  const Text& text(std::string value) const;  // the anchor stays in place
  const Text& colour(Colour colour) const;
  const Text& textSize(double size) const;
};

Text text(std::string value, TextStyle style = {});

// The size of a text. It doesn't depend on the window's zoom.
struct TextSize {
  double width = 0, height = 0;
};
TextSize measure(std::string_view value, const TextStyle& style = {});
// Returns the style with the text size reduced until the text isn't higher than `height`, but not below 8.
TextStyle shrinkToFit(std::string_view value, TextStyle style, double height);

std::string lowerCase(std::string_view text);  // in any script

}  // namespace engine
