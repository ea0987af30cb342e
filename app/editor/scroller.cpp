#include "app/editor/scroller.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace app::editor {
namespace {

// While the page is scrolled down by at most `upTo` percent, it has this background, and its frame has this
// mask.
struct Part {
  int upTo;
  const char* background;
  Mask mask;
};
constexpr auto wideMask = "creator/rectangle_mask1.png";
constexpr std::array parts{Part{2, "creator/up.jpg", {wideMask, 512, 434, 1.706, 1.72}},
                           Part{97, "creator/middle.jpg", {wideMask, 512, 428, 1.706, 1.75}},
                           Part{100, "creator/down.jpg", {wideMask, 512, 424, 1.706, 1.72}}};

constexpr double pageHeight = 1024, scrollRange = pageHeight - (canvasHeight - windowTop);
Object pageBackground, sheet, knob;

void scrollTo(int percent) {
  scrollOffset = scrollRange * percent / 100;
  const Part& part = *std::ranges::find_if(parts, [&](auto& part) { return percent <= part.upTo; });
  pageBackground.picture(part.background);
  frameGroups.of(openFrame())
      .mask(part.mask.picture, part.mask.x, part.mask.y, part.mask.xScale, part.mask.yScale);
  sheet.y(windowTop - scrollOffset + pageHeight / 2);
  for (std::size_t slot = 0; slot < elementViews.size(); ++slot)
    elementViews[slot].shown.y(editMapping().toCanvasY(rowElements()[slot].y));
  showSelectionBox();
}

}  // namespace

void buildScroller() {
  pageBackground = picture(parts[0].background).at(512, 428);
  pageBackground.into(layers.page).toBack();
  sheet = picture("creator/2.jpg").at(512, windowTop + pageHeight / 2);
  sheet.into(frameGroups.of(openFrame()));
  knob = picture("creator/scroll.png");
  const double half = knob.height() / 2, from = windowTop + half, to = canvasHeight - half;
  knob.at(canvasWidth - knob.width() / 2, from).into(layers.controls);
  knob.onTouch([=, offset = 0.0](const Touch& touch) mutable {
    if (touch.began()) {
      touch.capture();
      offset = knob.y() - touch.y;
    } else if (touch.moved() && touch.isCaptured()) {
      knob.y(std::clamp(touch.y + offset, from, to));
      scrollTo(int(std::ceil(100 * (knob.y() - from) / (to - from))));
    }
  });
}

}  // namespace app::editor
