#include "app/activities/pen.h"

namespace app::activities {

void FingerPen::begin(Run& run, double width, Colour colour) {
  *this = {};
  pen = {.width = width, .colour = colour};
  layer_ = run.add(drawing(canvasWidth, canvasHeight)).at(centreX, centreY);
}

void FingerPen::follow(const Touch& touch) {
  Finger now{touch.x, touch.y, touch.xStart, touch.yStart};
  auto known = fingers_.find(touch.id);
  // A finger that has come in from beside the area begins here.
  const bool isNew =
      known == fingers_.end() || known->second.xStart != now.xStart || known->second.yStart != now.yStart;
  const Finger last = isNew ? now : known->second;
  fingers_[touch.id] = now;
  if (!touch.moved() || buttonsDown_ > 0) return;
  layer_.dot(now.x, now.y, pen).line(last.x, last.y, now.x, now.y, pen);
  ++dots_;
}

void FingerPen::wipe() {
  layer_.clear();
  dots_ = 0;
}

void FingerPen::button(const Object& picture, std::function<void()> pressed) {
  picture.onTouch([this, pressed = std::move(pressed)](const Touch& touch) {
    if (touch.began()) {
      touch.hold();
      ++buttonsDown_;
      pressed();
    } else if (touch.ended() && touch.held()) {
      touch.release();
      --buttonsDown_;
    }
  });
}

std::string subjectFolder(const std::string& drawType) {
  return (drawType == "capital" ? "big" : drawType) + "/";
}

Colour anyInk() { return {random(0, 255) / 255., random(0, 200) / 255., random(0, 200) / 255.}; }

}  // namespace app::activities
