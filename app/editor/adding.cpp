// Elements come, go, and change their order. The row's list and its views change together here.
#include <cmath>

#include "app/editor/editor.h"

namespace app::editor {
namespace {

void keepBorderOnTop() {
  const int last = int(rowElements().size()) - 1;
  for (int slot = 0; slot < last; ++slot)
    if (rowElements()[slot].isBorder()) return moveToFront(slot);
}

void place(projectObject& element, const Object& shown, Arrival arrival) {
  const Start start = workspace->starts[std::size_t(arrival)];
  element.x = element.frame.frameX + element.frame.frameWidth / 2;
  element.y =
      start.fromTop
          ? editPlaces().fromCanvasY(windowTop + start.y + std::abs(element.yScale) * shown.height() / 2)
          : start.y;
  const bool isOnItsHead = element.kind() == Kind::character && element.yScale < 0;
  if (isOnItsHead) element.y -= shown.bounds().height();  // else it would hang from its feet, below its frame
  const bool isNewPicture = arrival == Arrival::picture || arrival == Arrival::ownPicture;
  if (isNewPicture && currentRow == 1) element.y -= 5;  // frames stand 5 higher in the lower row
  if (workspace->shrinksTallPictures && arrival == Arrival::picture && shown.height() > 600) {
    element.yScale = 0.5;
    if (element.frame.frameWidth < 1000) element.xScale = 0.5;
  }
}

}  // namespace

void putIntoOpenFrame(projectObject& element) {
  element.index = int(rowElements().size()) + 1;
  element.frame = openFrame();
  element.frameNum = currentFrame + 1;
  element.panelType = int(frame[currentPage][currentRow].size());
  // A paragraph wider than the frame would begin outside it: the next narrower kind takes its place.
  auto* kind = &textKindOf(element.textSizeType);
  while (kind->width > element.frame.frameWidth) element.textSizeType = (--kind)->textSizeType;
}

int addElement(projectObject element, Arrival arrival) {
  const int slot = int(rowElements().size());
  putIntoOpenFrame(element);
  ElementView view = drawForEditing(element, element.kind() == Kind::character);
  place(element, view.shown, arrival);
  pose(view, element, editPlaces());
  elementViews.push_back(view);
  rowElements().push_back(std::move(element));
  keepBorderOnTop();
  return slot;
}

void redrawElement(int slot) {
  elementViews[slot].remove();
  elementViews[slot] = drawForEditing(rowElements()[slot]);
  for (std::size_t above = slot + 1; above < elementViews.size(); ++above)
    elementViews[above].shown.toFront();
  if (slot == selectedElement) {
    showChange();
    showSelectionBox();
  }
}

void popIn(int slot, std::function<void()> then) {
  const Object shown = elementViews[slot].shown;
  const projectObject& element = rowElements()[slot];
  // What the child is busy with: an element, or a shelf.
  auto now = [] { return std::pair(selections, layers.corners.visible()); };
  auto ended = [=, before = now()] {
    const int slot = slotOf(shown);
    if (slot != nothing && isInOpenFrame(rowElements()[slot]) && now() == before) then();
  };
  const bool isPicture = element.kind() == Kind::picture,
             isLine = element.kind() == Kind::text && textKindOf(element.textSizeType).width == 0;
  if (!isPicture && !isLine) return ended();
  shown.scale(isPicture ? 0.1 : 3);
  move(shown, {.xScale = element.xScale, .yScale = element.yScale}, isPicture ? 500ms : 800ms,
       {.easing = expoIn, .then = ended});
}

void moveToFront(int slot) {
  auto& elements = rowElements();
  elements.push_back(std::exchange(elements[slot], {}));
  elements.back().index = int(elements.size());
  elementViews.push_back(std::exchange(elementViews[slot], {}));
  elementViews.back().shown.toFront();
  if (selectedElement == slot) selectedElement = int(elements.size()) - 1;
  if (!elements.back().isBorder()) keepBorderOnTop();
  showSelectionBox();
}

void removeElement(int slot) {
  elementViews[slot].remove();
  elementViews[slot] = {};
  rowElements()[slot] = {};
  if (selectedElement == slot) select(nothing);
}

}  // namespace app::editor
