// Elements with a recorded effect. They stand on the page until their frame fills the screen, and then they
// play in front of it.
#include "app/effects/recorded.h"

#include "app/preview/preview.h"

namespace app::preview {
namespace {

struct Moving {
  editor::ElementView view, onPage;
  objectAnimation effect;
  OwnPose own;
  int frame;
};
std::vector<Moving> moving;
std::optional<RecordedEffects> running;

objectAnimation asShown(objectAnimation effect, const editor::Places& places) {
  for (double* x : {&effect.startX, &effect.endX}) *x = places.toCanvasX(*x);
  for (double* y : {&effect.startY, &effect.endY}) *y = places.toCanvasY(*y);
  for (double* scale : {&effect.startScaleX, &effect.startScaleY, &effect.endScaleX, &effect.endScaleY})
    *scale *= places.scale;
  return effect;
}

}  // namespace

void addMoving(editor::projectObject& element, const editor::ElementView& onPage, int ofFrame) {
  auto view = editor::drawElement(element, {});
  view.shown.hide().into(layers.moving);
  moving.push_back(
      {view, onPage, element.effect, {.rotation = element.rotation, .alpha = element.alpha}, ofFrame});
}

void startFrameEffects() {
  stopAnimations();
  running.emplace(PlayedIn::preview);
  for (auto& [view, onPage, effect, own, ofFrame] : moving) {
    if (ofFrame != currentFrame) continue;
    onPage.shown.hide();
    view.shown.show();
    const auto shown = asShown(effect, closeup().moving);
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
