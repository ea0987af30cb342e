// Selects and drags elements.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/editor/editor.h"
#include "app/editor/effects.h"
#include "app/editor/shelf.h"
#include "app/editor/tools.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Object selectionBox;

// The current drag. Only the finger that came down last on an element drags.
struct Drag {
  int finger = 0;
  double x = 0, y = 0;  // from the finger to the element's position
  // Set by the first movement, so a mere tap doesn't cache the other elements. `beginDrag` assigns
  // the whole struct, which resets it.
  bool hasMoved = false;
} drag;

// ---- While an element is dragged, those below and above it are cached as two pictures ----

constexpr std::size_t cacheThreshold = 40;  // with this many elements, caching is faster
Group below, above;

// Walks through the frame's children from back to front and switches from `below` to `above` at
// the moving element. Of A, M, B with M moving, A goes into `below` and B into `above`, so M moves
// between two pictures. The selection box stays out because it moves with M.
void cacheOthers(const Object& moving) {
  const Group frame = moving.parent();
  below = group();
  above = group();
  for (Group into = below; auto& object : frame.children()) {
    if (object == moving)
      into = above;
    else if (!(object == selectionBox))
      object.into(into);
  }
  below.into(frame).toBack();
  above.into(frame);
  for (auto& part : {below, above}) part.cacheAsPicture(true);
  selectionBox.toFront();
}

// `into` puts an object in front of its new siblings, so the first loop alone would leave the
// children of `below` above the dragged element. The second loop puts the elements back in the
// order of their slots: M, A becomes A, M, B again.
void releaseOthers() {
  const Group frame = below.parent();
  for (auto& object : below.children()) object.into(frame);
  for (auto& view : elementViews)
    if (view.shown.parent() == frame || view.shown.parent() == above) view.shown.into(frame);
  for (auto& part : {below, above}) part.remove();
  selectionBox.toFront();
}

// Returns the limits for an element's position. Part of it must stay in its frame and above `end`:
// otherwise it couldn't be moved back.
Box limitsOf(const ElementView& view, const projectObject& element, double end) {
  // At least 20 units of the element stay inside the frame's sides. With `editing.x` 0, `frameX`
  // 100 and a width of 400, `left` is 120 and `right` 480.
  const double left = workspace->editing.x + element.frame.frameX + 20,
               right = left + element.frame.frameWidth - 40;
  const double pageTop = windowTop - scrollOffset;
  if (element.kind() == Kind::character) {  // anchored at its feet
    const Box drawn = view.shown.bounds();
    const double half = drawn.width() / 2, height = drawn.height();
    // An upside-down character hangs from its feet.
    if (element.yScale < 0) return {left - half, pageTop + 50 - height, right + half, end - 50};
    // With `pageTop` 0, `end` 768 and a height of 200, the feet may go from 30 to 918, where the
    // head is 50 above `end`.
    return {left - half, pageTop + 50 - height / 10, right + half, end - 50 + height};
  }
  const double angle = element.rotation * std::numbers::pi / 180, cosine = std::abs(std::cos(angle)),
               sine = std::abs(std::sin(angle));
  // Mirrored elements have negative scales, hence the absolute values. Halves of 100 and 50 give x
  // = 50 and y = 100 at 90 degrees.
  const double halfWidth = view.shown.width() / 2 * std::abs(element.xScale),
               halfHeight = view.shown.height() / 2 * std::abs(element.yScale);
  // From the centre of the rotated element to the edges of its bounding box.
  const double x = halfWidth * cosine + halfHeight * sine, y = halfWidth * sine + halfHeight * cosine;
  const double visible = workspace->minVisibleHeight;
  return {left - x, pageTop + visible - y, right + x, end - visible + y};
}

void moveBy(projectObject& element, double across, double down) {
  element.x += across;
  element.y += down;
  updateEffect(element, across, down);
}

void beginDrag(const Touch& touch, int slot) {
  select(slot);
  const auto& view = elementViews[slot];
  drag = {.finger = touch.id, .x = view.shown.x() - touch.x, .y = view.shown.y() - touch.y};
}

void continueDrag(const Touch& touch, int slot) {
  auto& element = rowElements()[slot];
  if (element.isLocked) return;
  if (!drag.hasMoved && elementViews.size() >= cacheThreshold) cacheOthers(touch.target);
  // The limits change while another finger scrolls the page.
  const Box limits = limitsOf(elementViews[slot], element, canvasHeight);
  touch.target.at(std::clamp(touch.x + drag.x, limits.left, limits.right),
                  std::clamp(touch.y + drag.y, limits.top, limits.bottom));
  // The picture has canvas coordinates, the record has those of the page. `editMapping` takes
  // `scrollOffset` into account.
  const double x = editMapping().fromCanvasX(touch.target.x()),
               y = editMapping().fromCanvasY(touch.target.y());
  moveBy(element, x - element.x, y - element.y);
  selectionBox.at(touch.target.x(), touch.target.y());
  drag.hasMoved = true;
}

void endDrag(int slot) {
  const auto& element = rowElements()[slot];
  if (element.isLocked) toast->show(workspace->pinnedMessage, 2000ms);
  if (elementViews[slot].isPlaceholder) tellMissing(element);
}

}  // namespace

void tellMissing(const projectObject& element, const std::string& what) {
  const std::string pack = packOf(element);
  if (pack.empty())
    toast->show(
        "This "s + (element.kind() == Kind::character ? "character" : "picture") + " has been deleted.",
        4000ms);
  else
    toast->show("This Asset has been deleted. Please download the \"" + pack + "\" " + what + ".", 4000ms);
}

// Slot n of `elementViews` belongs to element n of `rowElements()`. Don't keep the returned
// pointer: it dangles once the vector reallocates or is cleared.
const ElementView* selectedView() {
  return selectedElement == noElement ? nullptr : &elementViews[selectedElement];
}
projectObject* selectedRecord() {
  return selectedElement == noElement ? nullptr : &rowElements()[selectedElement];
}

// In the overview, `elementViews` holds the elements of all rows, so an index there wouldn't fit
// `rowElements()`; hence the test of the mode.
int slotOf(const Object& shown) {
  auto view = std::ranges::find(elementViews, shown, &ElementView::shown);
  return whichMode != Mode::onePanel || !shown || view == elementViews.end()
             ? noElement
             : int(view - elementViews.begin());
}

int lastFrameElement() {
  for (int slot = int(rowElements().size()) - 1; slot >= 0; --slot)
    if (isInOpenFrame(rowElements()[slot]) && !rowElements()[slot].isBorder()) return slot;
  return noElement;
}

// The others are released first: the new element may lie in `below` or `above`, and its selection
// box could otherwise be added to that cached group.
void select(int slot) {
  if (below) releaseOthers();
  selectedElement = slot;
  ++selectionCount;
  showSelectionBox();
  if (animationModeOn)
    refreshAnimationsList();
  else
    refreshToolState();
}

// Needs a selection. The first `pose` gives the picture its new size, which `limitsOf` measures;
// the second shows the position after it was brought within the limits. The selection box isn't
// updated here.
void showChange() {
  auto& element = *selectedRecord();
  const auto& view = *selectedView();
  const CanvasMapping mapping = editMapping();
  pose(view, element, mapping);
  // On a scrolling page the element may lie below the canvas. Limiting it to `canvasHeight`, as a
  // drag does, would pull it up whenever a tool changes it.
  const double end = workspace->scrolls ? mapping.toCanvasY(element.frame.frameHeight) : canvasHeight;
  const Box limits = limitsOf(view, element, end);
  const double x = mapping.toCanvasX(element.x), y = mapping.toCanvasY(element.y);
  moveBy(element, std::clamp(x, limits.left, limits.right) - x, std::clamp(y, limits.top, limits.bottom) - y);
  pose(view, element, mapping);
}

void hideSelectionBox() { selectionBox.remove(); }

void showSelectionBox() {
  selectionBox.remove();
  auto* view = selectedView();
  if (!view) return;
  const Object& shown = view->shown;
  const TargetValues targetScale = targetValues(shown);  // its size may still be changing
  double width = shown.width() * std::abs(targetScale.xScale),
         height = shown.height() * std::abs(targetScale.yScale);
  Anchor anchor = shown.anchor();
  // The anchor is chosen so that the box can share the character's position and still cover its
  // bounds. At x = 300 with bounds from 250 to 330, the width is 80 and the anchor 50 / 80 =
  // 0.625. `continueDrag` relies on the shared position when it moves the box.
  if (const Box drawn = shown.bounds(); view->character && drawn.width() > 0) {
    width = drawn.width();
    height = drawn.height();
    anchor = {(shown.x() - drawn.left) / width, (shown.y() - drawn.top) / height};
  } else if (width == 0 && workspace->marksEmptyTexts) {
    width = 200 * std::abs(targetScale.xScale);
    height = 200 * std::abs(targetScale.yScale);
    anchor = bottom;
  }
  selectionBox = rectangle(width, height).anchor(anchor).at(shown.x(), shown.y()).rotation(shown.rotation());
  // Translucent, so that the picture keeps its colours.
  selectionBox.fill(Colour{1, 0.843, 0, 0.15}).stroke({1, 0.6, 0}, 4);
  selectionBox.into(workspace->isComic() ? layers.marks : shown.parent());
}

bool elementTouch(const Touch& touch) {
  const bool isDragging = touch.id == drag.finger;
  // Stands before the early returns, so that none of them leaves the elements cached after the
  // finger is lifted.
  if (touch.ended() && isDragging && below) releaseOthers();
  const int slot = slotOf(touch.target);
  if (slot == noElement || (isAnimationRecordingStarted && slot != selectedElement)) return true;
  if (isShelfOpen()) {
    if (!touch.began()) return true;  // the finger was down before the shelf opened
    select(noElement);                // shows the tools instead of the shelf
  }
  if (!isInOpenFrame(rowElements()[slot])) return true;
  if (touch.began()) {
    touch.capture();
    beginDrag(touch, slot);
  } else if (touch.isCaptured() && isDragging) {
    touch.moved() ? continueDrag(touch, slot) : endDrag(slot);
  }
  return true;
}

}  // namespace app::editor
