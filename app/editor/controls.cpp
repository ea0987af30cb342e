#include "app/editor/controls.h"

namespace app::editor {
namespace {

constexpr double hiddenY = -200;
Group shownBar;
Timer recentTouch;
std::pair<double, double> recentPosition;

Group newHiddenGroup(const Group& layer) {
  Group bar = group();
  bar.y(hiddenY).into(layer);
  return bar;
}

// While a bar is closing, it ignores touches: they are accidental second taps.
bool isInClosingBar(Group into) {
  while (into && !(into.parent() == layers.bars) && !(into.parent() == layers.shelves)) into = into.parent();
  return into && !(into == shownBar);
}

}  // namespace

Object addButton(const Path& file, double x, double y, const Group& into, std::function<void()> act) {
  auto press = [=, act = std::move(act)] {
    if (act && !isInClosingBar(into)) act();
  };
  return picture(file).at(x, y).onPress(press).onTap([] {}).into(into);
}

std::function<void()> ignoreDoubleTap(std::pair<double, double> position, std::function<void()> act) {
  return [=, act = std::move(act)] {
    if (recentTouch.running() && recentPosition == position) return;
    recentTouch = after(400ms, [] {});
    recentPosition = position;
    act();
  };
}

bool isToolEnabled(std::string_view tool) {
  return !workspace->heedsToolFilter || !buttonsToShow || buttonsToShow->find(tool) != std::string::npos;
}

Group newBar() { return newHiddenGroup(layers.bars); }
Group newShelf() { return newHiddenGroup(layers.shelves); }

void showBar(const Group& bar, Ms time) {
  if (!(bar == shownBar)) move(shownBar, {.y = hiddenY});
  shownBar = bar;
  if (targetValues(shownBar).y != 0) move(shownBar, {.y = 0}, time);
  layers.corners.visible(!shownBar || !(shownBar.parent() == layers.shelves));
}

bool isShown(const Group& bar) { return bar && bar == shownBar; }

}  // namespace app::editor
