// A scroll view for lists, shelves and long texts.
#pragma once

#include "engine/touch/touch.h"

namespace engine {

enum class Scrolls { down, across, both, none };

struct ScrollStyle {
  double width = 0, height = 0;
  Scrolls scrolls = Scrolls::down;
  std::optional<Colour> background{};  // none: transparent
  bool bar = false;                    // shows scroll bars while the content moves
  double room = 0;                     // empty space after the last item
};

// Shows a part of its content, which may be larger than the view. At first, position 0, 0 of the content is
// at the view's top left corner. The view clips drawing and touches, scrolls by finger with momentum, and
// blocks taps on anything behind it.
//
//   auto row = text(title, {.size = 30}).anchor(topLeft).at(10, y).into(list.content());
//   list.onRelease(row, [=] { open(book); });
class Scroll : public Group {
 public:
  Scroll() = default;
  Scroll(const Object& object) : Group(object) {}

  Group content() const;
  // The scroll position: 0 at the start, increasing towards the end.
  double across() const;
  double down() const;
  double contentWidth() const;  // including the space after the last item
  double contentHeight() const;
  // Scrolls to a position. It may be beyond the end: the content then stays there until it is touched.
  void scrollTo(double across, double down, Ms time = 0ms, std::function<void()> then = {}) const;
  void takeOver(const Touch& touch) const;  // takes a captured touch from an item and scrolls with it
  // Makes an item of the content a button. If the finger moves instead of tapping, the view scrolls.
  void onRelease(Object item, std::function<void()> act) const;
  const Scroll& onScroll(std::function<void()> moved) const;
};

Scroll scrollView(ScrollStyle style);

}  // namespace engine
