// Plays the effects that the child has recorded for elements of a page. While the whole page is shown,
// nothing moves. When a frame fills the screen, copies of its elements with effects play in front of the
// page. Elements in front of a moving element are copied there, too, so that they stay in front of it.
#include <algorithm>

#include "app/effects/recorded.h"
#include "app/preview/preview.h"

namespace app::preview {
namespace {

struct FrameElement {
  editor::ElementView view, onPage;  // the copy in front of the page, and the element on the page
  editor::CanvasMapping mapping;     // converts the element's stored position to its position on the page
  objectAnimation effect;
  ElementPose pose;
  int frame;
  Group window{};  // clips an element without an effect to its frame, as on the page
};
std::vector<FrameElement> frameElements;
std::optional<RecordedEffects> running;

// Converts an effect's recorded positions from the workspace to the screen, where the open frame shows them.
objectAnimation toScreen(objectAnimation effect, const editor::CanvasMapping& onPage) {
  const editor::CanvasMapping& recorded = form->workspace.editing;
  const editor::CanvasMapping page{closeup().x, closeup().y, closeup().scale};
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
                const editor::CanvasMapping& mapping, int frameIndex) {
  const bool isMoving = hasRecordedEffect(element);
  // Elements behind all moving ones stay on the page.
  if (!isMoving && !std::ranges::count(frameElements, frameIndex, &FrameElement::frame)) return;
  FrameElement added{.view = editor::drawElement(element, isMoving ? editor::CanvasMapping() : mapping),
                     .onPage = onPage,
                     .mapping = mapping,
                     .effect = element.effect,
                     .pose = {.rotation = element.rotation, .alpha = element.alpha},
                     .frame = frameIndex};
  if (isMoving) {
    added.view.shown.hide().into(layers.moving);
  } else {
    const auto& [picture, x, y, xScale, yScale] = framesOf(currentPage)[frameIndex]->small;
    added.window = group().mask(picture, x, y, xScale, yScale).hide().into(layers.moving);
    added.view.shown.into(added.window);
  }
  frameElements.push_back(added);
}

void startFrameEffects() {
  stopAnimations();
  running.emplace(PlaybackPlace::preview);
  for (auto& [view, onPage, mapping, effect, pose, frameIndex, window] : frameElements) {
    if (frameIndex != currentFrame) continue;
    onPage.shown.hide();
    if (window.exists()) {
      window.at(closeup().x, closeup().y).scale(closeup().scale).show();
      continue;
    }
    view.shown.show();
    const auto shown = toScreen(effect, mapping);
    if (view.character)
      running->play(view.character, shown);
    else
      running->play(view.shown, shown, pose);
  }
}

void stopAnimations() {
  running.reset();
  for (auto& element : frameElements) {
    (element.window.exists() ? element.window : element.view.shown).hide();
    element.onPage.shown.show();
  }
}

void showStaticElements(bool isVisible) {
  for (auto& element : frameElements)
    if (element.window.visible()) element.onPage.shown.visible(isVisible);
}

void hideMovingElements() {
  for (auto& element : frameElements) element.onPage.shown.hide();
}

void clearMovingElements() {
  stopAnimations();
  for (auto& element : frameElements) {
    element.view.remove();
    element.window.remove();
  }
  frameElements.clear();
}

}  // namespace app::preview
