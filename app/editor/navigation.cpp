#include "app/editor/navigation.h"

#include "app/editor/controls.h"
#include "app/editor/leaving.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Object nextFrameButton, previousFrameButton, shade;

int lastRow() { return int(workspace->newPage.size()) - 1; }
int lastFrame() { return int(frame[currentPage][currentRow].size()) - 1; }
bool isAtStart() { return currentPage == 0 && currentRow == 0 && currentFrame == 0; }
bool isAtEnd() {
  return currentPage + 1 == int(arr.size()) && currentRow == lastRow() && currentFrame == lastFrame();
}

void openFrameInRow(int number) {
  currentFrame = number;
  shadeOtherFrame();
  refreshNavigation();
  select(noElement);
}

void showEndMessage() {
  const bool canAdd = isToolEnabled("PageOption");
  toast->show(canAdd ? workspace->lastPageMessage : workspace->shortLastPageMessage,
              canAdd ? workspace->lastPageMessageTime : 2000ms);
  select(workspace->selectsTopElement ? lastFrameElement() : noElement);
}

void showPageNumber() {
  Object number = text("Page: " + std::to_string(currentPage + 1), {.size = 30, .colour = look::ink});
  const double x = canvasWidth - 15 - number.width() / 2, y = 236;
  roundedRectangle(number.width() + 20, number.height() + 6, 14).at(x, y).fill(white).into(layers.controls);
  number.at(x, y).into(layers.controls);
}

}  // namespace

void buildNavigation() {
  if (workspace->startsEditing) {
    buildBookControls();
    showPageNumber();
  } else {
    addButton("creator/zoom_out_button.png", 42, 42, layers.corners, zoomOut);
  }
  previousFrameButton = addButton("creator/prev.png", 42, 130, layers.corners, [] {
    if (allowPageTurn()) previousFrame();
  });
  nextFrameButton = addButton("creator/next.png", 982, 130, layers.corners, [] {
    if (allowPageTurn()) nextFrame();
  });
  refreshNavigation();
}

void refreshNavigation() {
  previousFrameButton.visible(!isAtStart());
  nextFrameButton.name(isAtEnd() ? "end" : "next");
}

void shadeOtherFrame() {
  shade.remove();
  if (lastFrame() == 0) return;
  shade = picture("creator/block_page.png", 498, 497);
  const double half = shade.width() / 2, bottomMargin = currentRow == 0 ? 5 : 9;
  shade.at(currentFrame == 0 ? canvasWidth - half - 7 : half + 13,
           canvasHeight - bottomMargin - shade.height() / 2);
  shade.into(layers.page);
}

void nextFrame() {
  if (isAtEnd()) return showEndMessage();
  if (currentFrame < lastFrame()) return openFrameInRow(currentFrame + 1);
  currentFrame = 0;
  if (currentRow < lastRow()) {
    ++currentRow;
  } else {
    currentRow = 0;
    ++currentPage;
  }
  showFrameEditing();
}

void previousFrame() {
  if (isAtStart()) return;
  if (currentFrame > 0) return openFrameInRow(currentFrame - 1);
  if (currentRow > 0) {
    --currentRow;
  } else {
    --currentPage;
    currentRow = lastRow();
  }
  currentFrame = lastFrame();
  showFrameEditing();
}

void zoomOut() {
  showPageOverview();
  blockHomeButton();
}

bool allowPageTurn() {
  static Timer turning;
  if (workspace->guardsTurns && turning.running()) return false;
  turning = after(500ms, [] {});
  return true;
}

}  // namespace app::editor
