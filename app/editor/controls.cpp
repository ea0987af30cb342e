#include "app/editor/controls.h"

namespace app::editor {
namespace {

constexpr double above = -200;
Group shown;

Group waiting(const Group& layer) {
  Group bar = group();
  bar.y(above).into(layer);
  return bar;
}

}  // namespace

Object control(const Path& file, double x, double y, const Group& into, std::function<void()> act) {
  Object made = picture(file).at(x, y).onPress(std::move(act)).onTap([] {});
  return made.into(into);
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
