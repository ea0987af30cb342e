// Draws the overview and the edit view.
#include <algorithm>

#include "app/creator/files.h"
#include "app/editor/borders.h"
#include "app/editor/effects.h"
#include "app/editor/frameOptions.h"
#include "app/editor/help.h"
#include "app/editor/navigation.h"
#include "app/editor/pages.h"
#include "app/editor/scroller.h"
#include "app/editor/tools.h"

namespace app::editor {
namespace {

// Preloaded pictures of the page's other rows, so that the overview opens without delay.
std::vector<PreloadedPicture> otherPictures;

void preloadOtherPictures() {
  for (int row = 0; row < int(arr[currentPage].size()); ++row)
    for (auto& element : arr[currentPage][row])
      if (row != currentRow && element.kind() == Kind::picture)
        otherPictures.push_back(preloadPicture(pictureFile(element.object)));
}

// Returns the pictures in use. While the caller holds them during a redraw, they needn't be decoded again.
auto pagePictures() { return std::pair(elementViews, otherPictures); }

void removeChildren(const Group& layer) {
  for (auto& child : layer.children()) child.remove();
}

void removeDrawnPage() {
  for (auto& view : elementViews) view.remove();
  elementViews.clear();
  otherPictures.clear();
  selectedElement = noElement;
  frameGroups.remove();
  removeChildren(layers.page);
  removeChildren(layers.marks);
}

// Replaces signs such as "<", which texts in a book file can't contain. Removes empty texts, which nobody
// could find again.
void PageRemoveExtraChar() {
  for (auto& row : arr[currentPage]) {
    for (auto& element : row) element.textstr = creator::removeExtraChar(element.textstr);
    std::erase_if(row, [](auto& element) {
      return element.kind() == Kind::text && element.textstr.find_first_not_of(' ') == std::string::npos;
    });
  }
}

// Call this before the page is drawn. Sets the mode, removes the empty slots of deleted elements, and
// renumbers the other elements.
void beginMode(Mode mode) {
  whichMode = mode;
  if (!arr.empty()) PageRemoveExtraChar();
  creator::squeezeProject();
}

void drawWholePage() {
  drawPaper(*workspace, currentPage, layers.page);
  if (isSubmit == "true") openFramesOnTap();
  frameGroups.build(*workspace, layers.page);
  for (int row = 0; row < int(arr[currentPage].size()); ++row)
    for (auto& element : arr[currentPage][row]) {
      const auto& frames = frame[currentPage][row];
      elementViews.push_back(drawElement(element, workspace->overview[row]));
      elementViews.back().shown.into(frameGroups.of(frames[frameIn(frames, element)]));
    }
}

// Assigns the elements of the row to its current frames, after another layout was chosen.
void assignToFrames(const std::vector<projectFrame>& row) {
  for (auto& element : rowElements()) {
    if (std::ranges::count(row, element.frame)) continue;
    element.frameNum = frameIn(row, element) + 1;
    element.frame = row[element.frameNum - 1];
    element.panelType = int(row.size());
  }
}

void drawRow() {
  const auto& row = frame[currentPage][currentRow];
  assignToFrames(row);
  if (workspace->isComic())
    rowPicture(currentPage, currentRow).at(512, 428).scale(1.706).into(layers.page);
  else if (!workspace->scrolls)
    picture("creator/single_panel.png").at(512, 428).into(layers.page);
  frameGroups.build(*workspace, layers.page, &row);
  if (workspace->scrolls) buildScroller();
  for (auto& element : rowElements()) elementViews.push_back(drawForEditing(element));
  preloadOtherPictures();
  shadeOtherFrame();
}

}  // namespace

std::vector<projectObject>& rowElements() { return arr[currentPage][currentRow]; }
const projectFrame& openFrame() { return frame[currentPage][currentRow][currentFrame]; }

bool isInOpenFrame(const projectObject& element) {
  return isInFrame(element, frame[currentPage][currentRow], currentFrame);
}

ElementView drawForEditing(projectObject& element, CharacterMotion motion) {
  ElementView view = drawElement(element, editMapping(), motion);
  view.shown.into(frameGroups.of(element.frame));
  if (!element.isBorder()) view.shown.onTouch(elementTouch);
  return view;
}

CanvasMapping editMapping() {
  CanvasMapping mapping = workspace->editing;
  mapping.y -= scrollOffset;
  return mapping;
}

void clearView() {
  stopHelp();
  endAnimations();
  removeDrawnPage();
  for (auto& layer : {layers.bars, layers.shelves, layers.corners}) removeChildren(layer);
  for (auto& control : layers.controls.children())
    if (!(control == layers.corners)) control.remove();
  layers.corners.show();  // an open shelf hides them
  whichMode = Mode::none;
}

void showPageOverview() {
  const auto heldPictures = pagePictures();
  const bool fromElsewhere = whichMode != Mode::fullPage;
  if (fromElsewhere)
    clearView();
  else
    removeDrawnPage();
  beginMode(Mode::fullPage);
  if (!arr.empty()) drawWholePage();
  if (fromElsewhere)
    buildPageControls();
  else
    refreshPageControls();
  if (!arr.empty() && !creator::isItANewProject) startHelp("doubleTap");
}

void showFrameEditing() {
  const auto heldPictures = pagePictures();
  clearView();
  beginMode(Mode::onePanel);
  scrollOffset = 0;
  drawRow();
  buildNavigation();
  buildToolBars();
  buildFrameOptions();
  if (workspace->hasEffects) buildAnimationShelf();
  if (workspace->startsEditing) buildBorderTools();  // other workspaces have them in the overview, if at all
  select(workspace->selectsTopElement ? lastFrameElement() : noElement);
  if (rowElements().empty()) startHelp("addNewAsset");
}

void redrawPlaceholders() {
  if (std::ranges::none_of(elementViews, &ElementView::isPlaceholder)) return;
  if (whichMode == Mode::fullPage) return showPageOverview();
  for (int slot = 0; slot < int(elementViews.size()); ++slot)
    if (elementViews[slot].isPlaceholder) redrawElement(slot);
}

void showCurrentFrameElements() {
  while (elementViews.size() < rowElements().size())
    elementViews.push_back(drawForEditing(rowElements()[elementViews.size()]));
  select(lastFrameElement());
}

}  // namespace app::editor
