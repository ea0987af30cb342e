#include "app/editor/controls.h"

namespace app::editor {
namespace {

constexpr double above = -200;
Group shown;
Timer touched;
std::pair<double, double> touchedPlace;

Group waiting(const Group& layer) {
  Group bar = group();
  bar.y(above).into(layer);
  return bar;
}

// A bar on its way out has done its work: a second touch isn't meant for it.
bool isInBarOnItsWayOut(Group into) {
  while (into && !(into.parent() == layers.bars) && !(into.parent() == layers.shelves)) into = into.parent();
  return into && !(into == shown);
}

}  // namespace

Object control(const Path& file, double x, double y, const Group& into, std::function<void()> act) {
  auto press = [=, act = std::move(act)] {
    if (act && !isInBarOnItsWayOut(into)) act();
  };
  return picture(file).at(x, y).onPress(press).onTap([] {}).into(into);
}

std::function<void()> once(std::pair<double, double> place, std::function<void()> act) {
  return [=, act = std::move(act)] {
    if (touched.running() && touchedPlace == place) return;
    touched = after(400ms, [] {});
    touchedPlace = place;
    act();
  };
}

bool isOffered(std::string_view tool) {
  return !workspace->heedsToolFilter || !buttonsToShow || buttonsToShow->find(tool) != std::string::npos;
}

Group newBar() { return waiting(layers.bars); }
Group newShelf() { return waiting(layers.shelves); }

void showBar(const Group& bar, Ms time) {
  if (!(bar == shown)) move(shown, {.y = above});
  shown = bar;
  if (heading(shown).y != 0) move(shown, {.y = 0}, time);
  layers.corners.visible(!shown || !(shown.parent() == layers.shelves));
}

bool isShown(const Group& bar) { return bar && bar == shown; }

}  // namespace app::editor
