#include "app/editor/elementTools.h"

#include <cmath>

#include "app/editor/tools.h"
#include "app/toast.h"

namespace app::editor {
namespace {

// Rounds, since sums of binary fractions drift away from multiples of 0.1.
double addSteps(double value, int steps) { return std::round((value + steps * 0.1) * 1000) / 1000; }

// Keeps the sign, so that mirrored elements stay mirrored. Returns nothing beyond the limits.
std::optional<double> resized(double scale, int steps) {
  const double size = addSteps(std::abs(scale), steps);
  if ((steps > 0 && size >= 3) || (steps < 0 && size <= 0.1)) return {};
  return std::copysign(size, scale);
}

void puff(double x, double y) {
  Object cloud = picture("creator/puff.png").at(x, y).scale(2).into(layers.marks);
  move(cloud, {.xScale = 0.01, .yScale = 0.01}, 400ms, {.easing = expoIn, .then = [=] { cloud.remove(); }});
}

}  // namespace

void resize(int across, int down) {
  auto& element = *selectedRecord();
  const auto x = resized(element.xScale, across), y = resized(element.yScale, down);
  if (!x || !y) return;
  element.xScale = *x;
  element.yScale = *y;
  showChange();
}

void rotateBy(int steps) {
  auto& element = *selectedRecord();
  if (element.kind() == Kind::character) return toast->show("Sorry! You can't rotate this character", 3000ms);
  double rotation = element.rotation + 15 * steps;
  if (rotation >= 360) rotation = 0;
  if (element.rotation == 0 && steps < 0) rotation += 360;
  element.rotation = rotation;
  showChange();
}

void mirror(double projectObject::*scale) {
  auto& element = *selectedRecord();
  const Object& shown = selectedView()->shown;
  const double top = shown.bounds().top;
  element.*scale *= -1;
  showChange();
  if (element.kind() != Kind::character) return;
  // The position of a character is that of its feet. So a character that is turned upside down would hang
  // below its old place. The lines below move it back.
  const double down = top - shown.bounds().top;
  for (double* y : {&element.y, &element.effect.startY, &element.effect.endY}) *y += down;
  showChange();
}

void fade(int steps) {
  double& alpha = selectedRecord()->alpha;
  const double faded = addSteps(alpha, steps);
  if (faded > 1 || faded < 0.1) return;
  alpha = steps > 0 && faded >= 0.9 ? 1 : faded;
  showChange();
}

void setPinned(bool isPinned) {
  selectedRecord()->isLocked = isPinned;
  refreshToolState();
}

void deleteElement() {
  if (!selectedRecord()) return;
  if (selectedRecord()->kind() != Kind::text) puff(selectedView()->shown.x(), selectedView()->shown.y());
  removeElement(selectedElement);
  select(lastFrameElement());
}

}  // namespace app::editor
