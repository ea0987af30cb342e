// Adds, removes and reorders the elements of the open row. Each element has a record in `rowElements` and a
// view in `elementViews`. These functions change both lists together.
#include <cmath>

#include "app/editor/editor.h"

namespace app::editor {
namespace {

void keepBorderOnTop() {
  const int last = int(rowElements().size()) - 1;
  for (int slot = 0; slot < last; ++slot)
    if (rowElements()[slot].isBorder()) return moveToFront(slot);
}

void setStartPosition(projectObject& element, const Object& shown, ElementSource source) {
  const StartPosition start = workspace->startPositions[std::size_t(source)];
  element.x = element.frame.frameX + element.frame.frameWidth / 2;
  element.y =
      start.fromTop
          ? editMapping().fromCanvasY(windowTop + start.y + std::abs(element.yScale) * shown.height() / 2)
          : start.y;
  // Characters are anchored at their feet, so an upside-down one would hang below its frame.
  const bool isUpsideDown = element.kind() == Kind::character && element.yScale < 0;
  if (isUpsideDown) element.y -= shown.bounds().height();
  const bool isNewPicture = source == ElementSource::picture || source == ElementSource::ownPicture;
  // The edit view shows a frame of a comic's lower row about 5 units higher than one of the upper row.
  if (isNewPicture && currentRow == 1) element.y -= 5;
  if (workspace->shrinksTallPictures && source == ElementSource::picture && shown.height() > 600) {
    element.yScale = 0.5;
    if (element.frame.frameWidth < 1000) element.xScale = 0.5;
  }
}

}  // namespace

void assignToOpenFrame(projectObject& element) {
  element.index = int(rowElements().size()) + 1;
  element.frame = openFrame();
  element.frameNum = currentFrame + 1;
  element.panelType = int(frame[currentPage][currentRow].size());
  // A paragraph wider than the frame would start outside of it, so the next narrower kind is used.
  auto* kind = &textKindOf(element.textSizeType);
  while (kind->width > element.frame.frameWidth) element.textSizeType = (--kind)->textSizeType;
}

int addElement(projectObject element, ElementSource source) {
  const int slot = int(rowElements().size());
  assignToOpenFrame(element);
  ElementView view = drawForEditing(element, CharacterMotion::playsOnce);
  setStartPosition(element, view.shown, source);
  pose(view, element, editMapping());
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
  // The child's current activity. It changes when an element is selected, or a shelf opens or closes. If it
  // has changed by the end of the animation, `then` isn't called.
  auto activity = [] { return std::pair(selectionCount, layers.corners.visible()); };
  auto ended = [=, before = activity()] {
    const int slot = slotOf(shown);
    if (slot != noElement && isInOpenFrame(rowElements()[slot]) && activity() == before) then();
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
  if (selectedElement == slot) select(noElement);
}

}  // namespace app::editor
