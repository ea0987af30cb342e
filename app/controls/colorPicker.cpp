#include "app/controls/colorPicker.h"

#include <algorithm>

namespace app {
namespace {

constexpr double side = 0.4 * canvasHeight;  // of the square with the shades
constexpr double barX = 0.65 * side, knobHeight = 0.03 * side, part = side / 6;
constexpr double whiteRim = 7;                                    // around the colours
const Colour wood{0.91, 0.73, 0.49}, darkWood{0.54, 0.35, 0.17};  // like the palette of colorPick.h
const Colour hues[] = {{1, 0, 0}, {1, 0, 1}, {0, 0, 1}, {0, 1, 1}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}};

double mixed(double from, double to, double t) { return from + (to - from) * t; }

struct Picker {
  Colour colour, hue;
  Group popup;
  Object square, cursor, knob, preview;

  // Saturation increases to the right, darkness downwards.
  void updateColour() {
    const double saturation = cursor.x() / side + 0.5, value = 0.5 - cursor.y() / side;
    auto channel = [&](double pure) { return value * mixed(1, pure, saturation); };
    colour = {channel(hue.r), channel(hue.g), channel(hue.b), colour.a};
    preview.fill(colour);
  }
  void moveCursor(double x, double y) {
    cursor.at(std::clamp(x, -side / 2, side / 2), std::clamp(y, -side / 2, side / 2));
  }
  void moveKnob(double y) {
    const double room = (side - knobHeight) / 2;
    knob.y(std::clamp(y, -room, room));
  }
  void setHue(double y) {
    const double down = std::clamp(y + side / 2, 0.0, side);
    const int number = int(down / part);
    if (number > 5) return;  // below the bar the hue doesn't change
    const double t = down / part - number;
    const Colour &from = hues[number], &to = hues[number + 1];
    hue = {mixed(from.r, to.r, t), mixed(from.g, to.g, t), mixed(from.b, to.b, t)};
    square.fill(Gradient{white, hue, false});
  }
};

// Returns where the hue of a colour is on the bar, from 0 (top) to 1.
double hueOf(const Colour& c) {
  const double largest = std::max({c.r, c.g, c.b}), range = largest - std::min({c.r, c.g, c.b});
  if (range == 0) return 0;
  const double sixths = largest == c.r   ? (c.g - c.b) / range
                        : largest == c.g ? 2 + (c.b - c.r) / range
                                         : 4 + (c.r - c.g) / range;
  return sixths <= 0 ? -sixths / 6 : 1 - sixths / 6;
}

void showStart(Picker& picker) {
  const auto& [r, g, b, a] = picker.colour;
  const double largest = std::max({r, g, b}), smallest = std::min({r, g, b});
  picker.moveCursor((largest > 0 ? (largest - smallest) / largest : 0) * side - side / 2,
                    (0.5 - largest) * side);
  picker.moveKnob((hueOf(picker.colour) - 0.5) * side);
  picker.setHue(picker.knob.y());
  picker.preview.fill(picker.colour);
}

// Calls `act` when a finger goes down on the object, and whenever this finger moves. The position is relative
// to the centre of the square.
void follow(const Object& object, std::shared_ptr<Picker> picker, void (*act)(Picker&, double x, double y)) {
  object.onTap([] {}).onTouch([=](const Touch& touch) {
    if (touch.began()) touch.capture();
    if (!touch.isCaptured() || touch.ended()) return;
    const auto [x, y] = picker->popup.fromCanvas(touch.x, touch.y);
    act(*picker, x, y);
    picker->updateColour();
  });
}

void buildShades(std::shared_ptr<Picker> picker) {
  picker->square = rectangle(side, side).into(picker->popup);
  rectangle(side, side).fill(Gradient{white, black}).blend(Blend::multiply).into(picker->popup);
  picker->cursor = circle(side / 30).fill(clear).stroke(grey(0.85), side / 80).into(picker->popup);
  follow(picker->square, picker, [](Picker& picker, double x, double y) { picker.moveCursor(x, y); });
}

void buildHues(std::shared_ptr<Picker> picker) {
  for (int i = 0; i < 6; ++i)
    rectangle(0.15 * side, part)
        .at(barX, (i + 0.5) * part - side / 2)
        .fill(Gradient{hues[i], hues[i + 1]})
        .into(picker->popup);
  picker->knob = rectangle(0.16 * side, knobHeight).x(barX).fill(grey(1, 0.5)).stroke(white, side / 80);
  picker->knob.into(picker->popup);
  const Object bar = rectangle(0.15 * side, side).x(barX).alpha(0).touchableWhenClear().into(picker->popup);
  follow(bar, picker, [](Picker& picker, double, double y) {
    picker.setHue(y);
    picker.moveKnob(y);
  });
}

void open(const char* okButton, const ColourCallback& onDone, Colour start) {
  const double x = centreX - 0.075 * side, y = centreY - 0.075 * side, hiddenY = centreY + canvasHeight;
  const Object behind = pictureOfScreen().filter(Filter::darken, 0.4).filter(Filter::blur, 6).alpha(0);
  behind.floating().touchableWhenClear().swallowTouches();
  auto picker = std::make_shared<Picker>();
  picker->colour = start;
  const Group popup = picker->popup = group();
  popup.at(x, hiddenY).alpha(0).floating();

  roundedRectangle(1.75 * side, 1.65 * side, side / 5)
      .at(0.075 * side, 0.075 * side)
      .fill(wood)
      .stroke(darkWood, 0.04 * side)
      .swallowTouches()
      .into(popup);
  for (auto [x, width] : {std::pair(0.0, side), std::pair(barX, 0.15 * side)})
    roundedRectangle(width + 2 * whiteRim, side + 2 * whiteRim, whiteRim).x(x).into(popup);
  picture("assets/pick_colour.png").at(0.02 * side, 0.7 * side).into(popup);
  buildShades(picker);
  buildHues(picker);
  circle(side / 12 + whiteRim).at(barX, barX).into(popup);
  picker->preview = circle(side / 12).at(barX, barX).into(popup);
  showStart(*picker);

  const Object ok = picture(okButton).at(0.95 * side + 100, 0.075 * side).into(popup);
  closeOnOk(ok, popup, behind, hiddenY, [=] {
    if (onDone) onDone(picker->colour);
  });
  move(behind, {.alpha = 1});
  move(popup, {.y = y, .alpha = 1});
}

}  // namespace

void Reader::colorPicker::show(ColourCallback onDone, Colour start) {
  open("Reader/sketch_kit/ok_button.png", onDone, start);
}
void creator::colorPicker::show(ColourCallback onDone, Colour start) {
  open("creator/ok_button.png", onDone, start);
}

}  // namespace app
