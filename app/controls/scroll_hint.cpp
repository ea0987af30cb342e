#include "app/controls/scroll_hint.h"

#include <algorithm>

namespace app {
namespace {
const std::string signName = "moreBelow";
}

void showScrollHint(const Scroll& list, double x) {
  for (auto& part : list.children())
    if (part.name() == signName) part.remove();
  const Anchor anchor = list.anchor();
  Object sign = picture("assets/more_below.png").name(signName).anchor(bottom).into(list);
  sign.at(std::min(x, list.width() - 50) - anchor.x * list.width(), (1 - anchor.y) * list.height());
  auto update = [=] {
    // If less than this is hidden, it is only the empty space below the last line, and the sign isn't needed.
    constexpr double slack = 12;
    sign.visible(list.content().bounds().bottom > list.bounds().bottom + slack);
  };
  sign.onRelease([=] {
    const double end = list.contentHeight() - list.height(), page = list.height() * 0.8;
    list.scrollTo(0, std::min(end, list.down() + page), 400ms);
  });
  list.onScroll(update);
  update();
}

TextStyle besideScrollHint(std::string_view words, TextStyle style, double height) {
  if (measure(words, style).height > height) style.width -= 100;
  return style;
}

}  // namespace app
