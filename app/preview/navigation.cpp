// The buttons and keys of the preview. They go to the next or previous frame or page, and leave the preview.
// Another button takes a photo of the open frame or of the title page.
#include "app/creator/shared.h"
#include "app/preview/preview.h"
#include "app/usage.h"

namespace app::preview {
namespace {

Object nextButton, prevButton, snapshotButton;
Timer blockTimer, keysTimer;
Listener keys;
int snapshotCount = 1;

struct Position {
  int page, frame;
};
std::optional<Position> neighbour(int by) {
  const int frame = currentFrame + by, page = currentPage + by;
  if (isZoomed && frame >= 0 && frame < int(framesOf(currentPage).size()))
    return Position{currentPage, frame};
  if (page < 0 || page > int(editor::frame.size())) return std::nullopt;
  return Position{page, isZoomed && by < 0 ? int(framesOf(page).size()) - 1 : 0};
}

void step(int by) {
  const auto next = neighbour(by);
  if (!next) return;
  finishSnapshot();
  const bool changesPage = next->page != std::exchange(currentPage, next->page);
  currentFrame = next->frame;
  if (changesPage) renderPage();
  if (isZoomed) {
    // After a page turn, a comic zooms in from the whole page; the other types of books stay zoomed in.
    if (changesPage && form->workspace.isComic()) showWholePage();
    zoomIntoFrame();
  }
  updateNavigationButtons();
}

bool isReadOnly() { return !folderName.empty() && isSubmit == "false"; }

void leave() {
  if (isReadOnly())
    return goTo(toplevelPath == "Review/" ? "creator.reviewer_creator" : "topic_contents_layout");
  if (std::exchange(creator::callingforExport, false)) return goTo("creator.project_page");
  goTo(creator::bookTypeOf(form->workspace.type).workspace);
}

void photograph() {
  takeSnapshot();
  if (deviceName != "Win32") ga.event(analyticsTag + " Preview", "ScreenShot", "On", snapshotCount++);
}

void blockButtons() {
  isButtonBusy = true;
  blockTimer.cancel();
  blockTimer = after(500ms, [] { isButtonBusy = false; });
}

bool areButtonsBlocked() { return form->blocksButtons && blockTimer.running(); }

// Adds a button. Its empty tap handler consumes taps, which would otherwise also reach the frame below it.
Object button(const Path& file, double x, double y, std::function<void()> press,
              std::function<void()> release = {}) {
  Object button = picture(file).at(x, y).into(layers.controls);
  return button.onTap([] {}).onTouch([=](const Touch& touch) {
    if (touch.began()) touch.capture();
    if (areButtonsBlocked()) return;
    if (touch.began()) {
      isButtonBusy = true;
      if (press) press();
    } else if (touch.ended()) {
      blockButtons();
      if (release && touch.phase == Phase::ended && touch.isOnTarget()) release();
    }
  });
}

void handleKey(const Key& key) {
  if (isButtonBusy) return;
  const bool leaves = key.name == "home" || key.name == "escape";
  if (leaves && !key.down) return leave();
  if (leaves) return;
  blockButtons();
  if (key.down && key.name == "right") step(1);
  if (key.down && key.name == "left") step(-1);
}

}  // namespace

void buildButtons() {
  snapshotCount = 1;
  nextButton = button("creator/next.png", 982, 130, [] { step(1); });
  prevButton = button("creator/prev.png", 42, 130, [] { step(-1); });
  ignoreAccidentalTaps(button(isReadOnly() ? form->homeButton : "creator/edit.png", 42, 42, {}, leave));
  snapshotButton = {};
  if (form->photographsAll || (bookType == "Greeting" && folderName.empty()))
    snapshotButton = button("creator/snap.png", 982, 42, photograph);

  if (deviceName == "Win32" && form->workspace.hasKeys)
    keysTimer = after(200ms, [] {
      keys = onKey([](const Key& key) {
        handleKey(key);
        return false;
      });
    });
}

void updateNavigationButtons() {
  nextButton.visible(neighbour(1).has_value());
  prevButton.visible(neighbour(-1).has_value());
  snapshotButton.visible(isZoomed);
}

void stopButtons() {
  keysTimer.cancel();
  keys.remove();
  blockTimer.cancel();
  isButtonBusy = false;
}

}  // namespace app::preview
