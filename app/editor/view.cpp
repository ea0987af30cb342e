// Draws the two views: the whole page small, and the row that is edited.
#include <algorithm>

#include "app/creator/files.h"
#include "app/editor/borders.h"
#include "app/editor/effects.h"
#include "app/editor/frameOptions.h"
#include "app/editor/help.h"
#include "app/editor/pages.h"
#include "app/editor/scroller.h"
#include "app/editor/tools.h"
#include "app/editor/walk.h"

namespace app::editor {
namespace {

// What the page's other rows show while one is edited: a look at the whole page must not wait for them.
std::vector<Prepared> otherRows;

void prepareOtherRows() {
  for (int row = 0; row < int(arr[currentPage].size()); ++row)
    for (auto& element : arr[currentPage][row])
      if (row != currentRow && element.kind() == Kind::picture)
        otherRows.push_back(preparePicture(pictureFile(element.object)));
}

// Pictures that are drawn again while somebody holds them needn't be decoded again.
auto pagePictures() { return std::pair(elementViews, otherRows); }

void empty(const Group& layer) {
  for (auto& part : layer.children()) part.remove();
}

void clearDrawn() {
  for (auto& view : elementViews) view.remove();
  elementViews.clear();
  otherRows.clear();
  selectedElement = nothing;
  frameGroups.remove();
  empty(layers.page);
  empty(layers.marks);
}

// Nobody would ever find an empty text again.
void PageRemoveExtraChar() {
  for (auto& row : arr[currentPage]) {
    for (auto& element : row) element.textstr = creator::removeExtraChar(element.textstr);
    std::erase_if(row, [](auto& element) {
      return element.kind() == Kind::text && element.textstr.find_first_not_of(' ') == std::string::npos;
    });
  }
}

// What is drawn has neither empty slots nor places that don't count from 1 on.
void begin(Mode mode) {
  whichMode = mode;
  if (!arr.empty()) PageRemoveExtraChar();
  creator::squeezeProject();
}

void drawWholePage() {
  drawPaper(*workspace, currentPage, layers.page);
  if (isSubmit == "true") offerDoubleTap();
  frameGroups.build(*workspace, layers.page);
  for (int row = 0; row < int(arr[currentPage].size()); ++row)
    for (auto& element : arr[currentPage][row]) {
      const auto& frames = frame[currentPage][row];
      elementViews.push_back(drawElement(element, workspace->overview[row]));
      elementViews.back().shown.into(frameGroups.of(frames[frameIn(frames, element)]));
    }
}

// After another layout was chosen, the elements that are edited belong to the frames that the row has now.
void takeIntoFrames(const std::vector<projectFrame>& row) {
  for (auto& element : rowElements()) {
    if (std::ranges::count(row, element.frame)) continue;
    element.frameNum = frameIn(row, element) + 1;
    element.frame = row[element.frameNum - 1];
    element.panelType = int(row.size());
  }
}

void drawRow() {
  const auto& row = frame[currentPage][currentRow];
  takeIntoFrames(row);
  if (workspace->isComic())
    rowPicture(currentPage, currentRow).at(512, 428).scale(1.706).into(layers.page);
  else if (!workspace->scrolls)
    picture("creator/single_panel.png").at(512, 428).into(layers.page);
  frameGroups.build(*workspace, layers.page, &row);
  if (workspace->scrolls) buildScroller();
  for (auto& element : rowElements()) elementViews.push_back(drawForEditing(element));
  prepareOtherRows();
  shadeOtherFrame();
}

}  // namespace

std::vector<projectObject>& rowElements() { return arr[currentPage][currentRow]; }
const projectFrame& openFrame() { return frame[currentPage][currentRow][currentFrame]; }

bool isInOpenFrame(const projectObject& element) {
  return isInFrame(element, frame[currentPage][currentRow], currentFrame);
}

ElementView drawForEditing(projectObject& element, bool moving) {
  ElementView view = drawElement(element, editPlaces(), moving);
  view.shown.into(frameGroups.of(element.frame));
  if (!element.isBorder()) view.shown.onTouch(elementTouch);
  return view;
}

Places editPlaces() {
  Places places = workspace->editing;
  places.y -= scrolled;
  return places;
}

void clearView() {
  stopHelp();
  endAnimations();
  clearDrawn();
  for (auto& layer : {layers.bars, layers.shelves, layers.corners}) empty(layer);
  for (auto& control : layers.controls.children())
    if (!(control == layers.corners)) control.remove();
  layers.corners.show();  // a shelf may have been open
  whichMode = Mode::none;
}

void showPageOverview() {
  const auto held = pagePictures();
  const bool fromElsewhere = whichMode != Mode::fullPage;
  if (fromElsewhere)
    clearView();
  else
    clearDrawn();
  begin(Mode::fullPage);
  if (!arr.empty()) drawWholePage();
  if (fromElsewhere)
    buildPageControls();
  else
    refreshPageControls();
  if (!arr.empty() && !creator::isItANewProject) startHelp("doubleTap");
}

void showFrameEditing() {
  const auto held = pagePictures();
  clearView();
  begin(Mode::onePanel);
  scrolled = 0;
  drawRow();
  buildWalk();
  buildToolBars();
  buildFrameOptions();
  if (workspace->hasEffects) buildAnimationShelf();
  if (workspace->startsEditing) buildBorderTools();  // its pages have no overview
  select(workspace->selectsTopElement ? lastFrameElement() : nothing);
  if (rowElements().empty()) startHelp("addNewAsset");
}

void drawMissingAgain() {
  if (std::ranges::none_of(elementViews, &ElementView::isDeleted)) return;
  if (whichMode == Mode::fullPage) return showPageOverview();
  for (int slot = 0; slot < int(elementViews.size()); ++slot)
    if (elementViews[slot].isDeleted) redrawElement(slot);
}

void showCurrentFrameElements() {
  while (elementViews.size() < rowElements().size())
    elementViews.push_back(drawForEditing(rowElements()[elementViews.size()]));
  select(lastFrameElement());
}

}  // namespace app::editor
