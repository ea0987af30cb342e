#include "app/activities/pen.h"

#include "app/controls/colorPicker.h"

namespace app::activities {

void FingerPen::begin(Run& run, double width, Colour colour) {
  *this = {};
  pen = {.width = width, .colour = colour};
  layer_ = run.add(drawing(canvasWidth, canvasHeight)).at(centreX, centreY);
}

bool FingerPen::follow(const Touch& touch) {
  const Finger now{touch.x, touch.y, touch.xStart, touch.yStart};
  // A new touch may have the id of an earlier one, so `isKnown` also compares where both touches began.
  const auto found = fingers_.find(touch.id);
  const bool isKnown =
      found != fingers_.end() && found->second.xStart == now.xStart && found->second.yStart == now.yStart;
  if (!isKnown && !touch.began() && !canStartOutside) return false;
  const Finger last = isKnown ? found->second : now;
  fingers_[touch.id] = now;
  if (!touch.moved() || buttonsDown_ > 0) return false;
  layer_.dot(now.x, now.y, pen).line(last.x, last.y, now.x, now.y, pen);
  ++dots_;
  return true;
}

void FingerPen::wipe() {
  layer_.clear();
  dots_ = 0;
}

void FingerPen::button(const Object& picture, std::function<void()> pressed) {
  picture.onTouch([this, pressed = std::move(pressed)](const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      ++buttonsDown_;
      pressed();
    } else if (touch.ended() && touch.isCaptured()) {
      touch.release();
      --buttonsDown_;
    }
  });
}

void Crayon::begin(Run& run, double width, const Object& colourButton, const Object& eraser,
                   std::function<void(Colour)> recoloured) {
  colourButton_ = colourButton;
  recoloured_ = std::move(recoloured);
  FingerPen::begin(run, width, black);
  setRandomColour();
  button(eraser, [this] {
    wipe();
    setRandomColour();
  });
  button(colourButton, [this, &run] {
    const Colour now{pen.colour.r, pen.colour.g, pen.colour.b};
    Reader::colorPicker::show(run.ifStillRunning([this](Colour chosen) { setColour(chosen); }), now);
  });
}

void Crayon::setColour(Colour colour) {
  pen.colour = {colour.r, colour.g, colour.b, pen.colour.a};
  colourButton_.tint(colour);
}

void Crayon::setRandomColour() {
  const Colour ink{random(0, 255) / 255., random(0, 200) / 255., random(0, 200) / 255.};
  setColour(ink);
  if (recoloured_) recoloured_(ink);
}

std::string subjectFolder(const std::string& drawType) {
  return (drawType == "capital" ? "big" : drawType) + "/";
}

Group addLetter(Run& run, const Effect& effect, const Path& letter, const Path& mask) {
  const std::string background = effect["bgImg"];
  run.add(rectangle(580, 500)).at(370, centreY).alpha(0.5);
  if (background.empty())
    showBackground(run, sketchKit / "learn_trace/learn_tracebg.png");
  else
    showBackground(run, fileOf(background, "learn_trace/", "effects/"), effect.number("bgX"),
                   effect.number("bgY"));
  Group cutOut = run.add(group());
  if (letter.empty() || mask.empty()) return cutOut;
  picture(letter).at(412, centreY).into(cutOut);
  return cutOut.mask(mask, 412, centreY);
}

Object addPicture(Run& run, const Path& file) { return run.add(picture(file)).at(804, 327).scale(0.85); }

std::string markPoint(Run& run, const Touch& touch, Colour colour) {
  run.add(circle(5)).at(touch.x, touch.y).fill(colour);
  return "\t\t<coordinates x=\"" + formatNumber(touch.x) + "\" y=\"" + formatNumber(touch.y) + "\"/>\n";
}

}  // namespace app::activities
