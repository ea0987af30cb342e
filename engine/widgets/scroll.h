// A scroll view: the one widget that lists, shelves and long texts stand in.
#pragma once

#include "engine/touch/touch.h"

namespace engine {

enum class Scrolls { down, across, both, none };

struct ScrollStyle {
  double width = 0, height = 0;
  Scrolls scrolls = Scrolls::down;
  std::optional<Colour> ground{};  // none: what is behind shows through
  bool bar = false;                // shows where one is while it moves
  double room = 0;                 // added after the last item
};

// A window on its content, which stands in it from its top left corner on. Clips drawing and touches, scrolls
// by finger with momentum, and lets no tap through to what is behind it.
//
//   auto row = text(title, {.size = 30}).anchor(topLeft).at(10, y).into(list.content());
//   list.onRelease(row, [=] { open(book); });   // a finger that moves scrolls instead
class Scroll : public Group {
 public:
  Scroll() = default;
  Scroll(const Object& object) : Group(object) {}

  Group content() const;
  // How far the content is scrolled: 0 at the start, growing towards its end.
  double across() const;
  double down() const;
  double contentWidth() const;  // to the far edge of the last item, and the room after it
  double contentHeight() const;
  // Also past the end, where it stays until touched.
  void scrollTo(double across, double down, Ms time = 0ms, std::function<void()> then = {}) const;
  void takeOver(const Touch& touch) const;  // from an item that holds it: from here on the finger scrolls
  void onRelease(Object item, std::function<void()> act) const;
  const Scroll& onScroll(std::function<void()> moved) const;
};

Scroll scrollView(ScrollStyle style);

}  // namespace engine
