// The buttons and keys: from frame to frame while one fills the screen, else from page to page, and away.
#include "app/creator/shared.h"
#include "app/preview/preview.h"
#include "app/usage.h"

namespace app::preview {
namespace {

Object nextButton, prevButton, snapshotButton;
Timer buttonGuard, keysLater;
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
  const bool turns = next->page != std::exchange(currentPage, next->page);
  currentFrame = next->frame;
  if (turns) renderPage();
  if (isZoomed) {
    // A comic's page is seen whole for an instant; the others stay as they are.
    if (turns && form->workspace.isComic()) showWholePage();
    zoomIntoFrame();
  }
  updateNavigationButtons();
}

bool isOnlyViewed() { return !folderName.empty() && isSubmit == "false"; }

void leave() {
  if (isOnlyViewed())
    return goTo(toplevelPath == "Review/" ? "creator.reviewer_creator" : "topic_contents_layout");
  if (std::exchange(creator::callingforExport, false)) return goTo("creator.project_page");
  goTo(creator::screensOf(form->workspace.type).workspace);
}

void photograph() {
  takeSnapshot();
  if (deviceName != "Win32") ga.event(analyticsTag + " Preview", "ScreenShot", "On", snapshotCount++);
}

void restButtons() {
  isButtonBusy = true;
  buttonGuard.cancel();
  buttonGuard = after(500ms, [] { isButtonBusy = false; });
}

bool isGuarded() { return form->guardsButtons && buttonGuard.running(); }

// Taps on a button are no taps on the frame below it.
Object button(const Path& file, double x, double y, std::function<void()> press,
              std::function<void()> release = {}) {
  Object made = picture(file).at(x, y).into(layers.controls);
  return made.onTap([] {}).onTouch([=](const Touch& touch) {
    if (touch.began()) touch.hold();
    if (isGuarded()) return;
    if (touch.began()) {
      isButtonBusy = true;
      if (press) press();
    } else if (touch.ended()) {
      restButtons();
      if (release && touch.phase == Phase::ended && touch.onIt()) release();
    }
  });
}

void pressed(const Key& key) {
  if (isButtonBusy) return;
  const bool leaves = key.name == "home" || key.name == "escape";
  if (leaves && !key.down) return leave();
  if (leaves) return;
  restButtons();
  if (key.down && key.name == "right") step(1);
  if (key.down && key.name == "left") step(-1);
}

}  // namespace

void buildButtons() {
  snapshotCount = 1;
  nextButton = button("creator/next.png", 982, 130, [] { step(1); });
  prevButton = button("creator/prev.png", 42, 130, [] { step(-1); });
  mustBeMeant(button(isOnlyViewed() ? form->wayHome : "creator/edit.png", 42, 42, {}, leave));
  snapshotButton = {};
  if (form->photographsAll || (bookType == "Greeting" && folderName.empty()))
    snapshotButton = button("creator/snap.png", 982, 42, photograph);

  if (deviceName == "Win32" && form->workspace.hasKeys)
    keysLater = after(200ms, [] {
      keys = onKey([](const Key& key) {
        pressed(key);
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
  keysLater.cancel();
  keys.remove();
  buttonGuard.cancel();
  isButtonBusy = false;
}

}  // namespace app::preview
