// Elements with a recorded effect. They stand on the page until their frame fills the screen, and then they
// play in front of it.
#include "app/effects/recorded.h"

#include "app/preview/preview.h"

namespace app::preview {
namespace {

struct Moving {
  editor::ElementView view, onPage;
  editor::Places places;  // of the page
  objectAnimation effect;
  OwnPose own;
  int frame;
};
std::vector<Moving> moving;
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

void addMoving(editor::projectObject& element, const editor::ElementView& onPage,
               const editor::Places& places, int ofFrame) {
  auto view = editor::drawElement(element, {});
  view.shown.hide().into(layers.moving);
  moving.push_back({view,
                    onPage,
                    places,
                    element.effect,
                    {.rotation = element.rotation, .alpha = element.alpha},
                    ofFrame});
}

void startFrameEffects() {
  stopAnimations();
  running.emplace(PlayedIn::preview);
  for (auto& [view, onPage, places, effect, own, ofFrame] : moving) {
    if (ofFrame != currentFrame) continue;
    onPage.shown.hide();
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
  for (auto& element : moving) {
    element.view.shown.hide();
    element.onPage.shown.show();
  }
}

void leaveOutMoving() {
  for (auto& element : moving) element.onPage.shown.hide();
}

void forgetMoving() {
  stopAnimations();
  for (auto& element : moving) element.view.remove();
  moving.clear();
}

}  // namespace app::preview
