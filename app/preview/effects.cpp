// Elements with a recorded effect, and those that the child has put before them. They stand on the page until
// their frame fills the screen, and then they play in front of it, in the same order.
#include <algorithm>

#include "app/effects/recorded.h"
#include "app/preview/preview.h"

namespace app::preview {
namespace {

struct InFront {
  editor::ElementView view, onPage;
  editor::Places places;  // of the page
  objectAnimation effect;
  OwnPose own;
  int frame;
  Group window{};  // of one that stands still: its frame cuts it off, as on the page
};
std::vector<InFront> inFront;
std::optional<RecordedEffects> running;

// Recorded places are those of the workspace. Now they lie where the open frame shows them.
objectAnimation asShown(objectAnimation effect, const editor::Places& onPage) {
  const editor::Places& recorded = form->workspace.editing;
  const editor::Places page{closeup().x, closeup().y, closeup().scale};
  for (double* x : {&effect.startX, &effect.endX})
    *x = page.toCanvasX(onPage.toCanvasX(recorded.fromCanvasX(*x)));
  for (double* y : {&effect.startY, &effect.endY})
    *y = page.toCanvasY(onPage.toCanvasY(recorded.fromCanvasY(*y)));
  for (double* scale : {&effect.startScaleX, &effect.startScaleY, &effect.endScaleX, &effect.endScaleY})
    *scale *= page.scale * onPage.scale;
  return effect;
}

}  // namespace

void addToFrame(editor::projectObject& element, const editor::ElementView& onPage,
                const editor::Places& places, int ofFrame) {
  const bool isMoving = moves(element);
  if (!isMoving && !std::ranges::count(inFront, ofFrame, &InFront::frame)) return;  // behind all that moves
  InFront added{.view = editor::drawElement(element, isMoving ? editor::Places() : places),
                .onPage = onPage,
                .places = places,
                .effect = element.effect,
                .own = {.rotation = element.rotation, .alpha = element.alpha},
                .frame = ofFrame};
  if (isMoving) {
    added.view.shown.hide().into(layers.moving);
  } else {
    const auto& [picture, x, y, xScale, yScale] = framesOf(currentPage)[ofFrame]->small;
    added.window = group().mask(picture, x, y, xScale, yScale).hide().into(layers.moving);
    added.view.shown.into(added.window);
  }
  inFront.push_back(added);
}

void startFrameEffects() {
  stopAnimations();
  running.emplace(PlayedIn::preview);
  for (auto& [view, onPage, places, effect, own, ofFrame, window] : inFront) {
    if (ofFrame != currentFrame) continue;
    onPage.shown.hide();
    if (window.exists()) {
      window.at(closeup().x, closeup().y).scale(closeup().scale).show();
      continue;
    }
    view.shown.show();
    const auto shown = asShown(effect, places);
    if (view.character)
      running->play(view.character, shown);
    else
      running->play(view.shown, shown, own);
  }
}

void stopAnimations() {
  running.reset();
  for (auto& element : inFront) {
    (element.window.exists() ? element.window : element.view.shown).hide();
    element.onPage.shown.show();
  }
}

void showStanding(bool onPage) {
  for (auto& element : inFront)
    if (element.window.visible()) element.onPage.shown.visible(onPage);
}

void leaveOutMoving() {
  for (auto& element : inFront) element.onPage.shown.hide();
}

void forgetMoving() {
  stopAnimations();
  for (auto& element : inFront) {
    element.view.remove();
    element.window.remove();
  }
  inFront.clear();
}

}  // namespace app::preview
