// Elements with a recorded effect. They are out of view until their frame fills the screen, and then they
// play.
#include "app/effects/recorded.h"

#include "app/preview/preview.h"

namespace app::preview {
namespace {

struct Moving {
  editor::ElementView view;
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

void addMoving(editor::projectObject& element, int ofFrame) {
  auto view = editor::drawElement(element, {});
  view.shown.hide().into(layers.moving);
  moving.push_back({view, element.effect, {.rotation = element.rotation, .alpha = element.alpha}, ofFrame});
}

void startFrameEffects() {
  stopAnimations();
  running.emplace(PlayedIn::preview);
  for (auto& [view, effect, own, ofFrame] : moving) {
    if (ofFrame != currentFrame) continue;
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
  for (auto& element : moving) element.view.shown.hide();
}

void forgetMoving() {
  stopAnimations();
  for (auto& element : moving) element.view.remove();
  moving.clear();
}

}  // namespace app::preview
