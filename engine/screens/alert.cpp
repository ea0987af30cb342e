// Alerts are put together from the stage's own objects. One shows at a time, above everything; the others
// wait.
#include "engine/screens/alert.h"

#include <algorithm>
#include <deque>

#include "engine/base/during.h"
#include "engine/base/events.h"
#include "engine/stage/move.h"
#include "engine/stage/node.h"
#include "engine/text/text.h"
#include "engine/text/typing.h"
#include "engine/touch/meant.h"
#include "engine/widgets/scroll.h"

namespace engine {
namespace {

constexpr double width = 560, margin = 30, inner = width - 2 * margin, buttonHeight = 56, gap = 14;
constexpr double most = 360;  // of a message's height: a longer one scrolls
constexpr Colour ink{0.28, 0.19, 0.11}, paper{1, 0.97, 0.91}, band{1, 0.79, 0.24}, key{0.16, 0.5, 0.23},
    lip{0.17, 0.36, 0.16}, plain{0.97, 0.87, 0.68}, plainLip{0.76, 0.64, 0.43};

struct Waiting {
  ShownAlert words;
  std::function<void(int)> pressed;
};
std::deque<Waiting>& waiting() {
  static std::deque<Waiting> all;
  return all;
}
Group& dialog() {
  static Group shown;
  return shown;
}

// Title and message, from the panel's upper edge down. Gives where the buttons begin.
double addWords(const ShownAlert& words, const Group& panel) {
  double y = margin;
  if (!words.title.empty()) {
    auto title =
        text(words.title, {.size = 30, .width = inner, .colour = ink, .bold = true, .align = Align::centre});
    const double high = title.height() + margin;
    roundedRectangle(width - 12, high, 24).fill(band).anchor(top).at(0, 6).into(panel);
    rectangle(width - 12, high / 2).fill(band).anchor(top).at(0, 6 + high / 2).into(panel);
    title.anchor(top).at(0, 6 + margin / 2).into(panel).toFront();
    y += title.height() + margin;
  }
  auto message = text(words.message, {.size = 22, .width = inner, .colour = ink, .align = Align::centre});
  if (message.height() <= most) {
    message.anchor(top).at(0, y).into(panel);
  } else {
    Scroll view = scrollView({.width = inner, .height = most, .bar = true});
    view.anchor(top).at(0, y).into(panel);
    message.anchor(topLeft).into(view.content());
  }
  return y + std::min(most, message.height()) + margin;
}

// Beside each other when every label fits, else below each other. Gives where the panel ends.
double addButtons(const std::vector<std::string>& labels, const Group& panel, double y) {
  const double count = double(labels.size()), room = (inner - gap * (count - 1)) / count;
  const bool inRow = std::ranges::all_of(
      labels, [&](auto& label) { return measure(label, {.size = 24, .bold = true}).width + 30 <= room; });
  const double each = inRow ? std::min(room, 240.0) : inner;
  for (int i = 0; i < int(labels.size()); ++i) {
    const double x = inRow ? (i - (count - 1) / 2) * (each + gap) : 0;
    if (i > 0 && !inRow) y += buttonHeight + gap;
    const bool goesOn = i + 1 == int(labels.size());  // the last one does what the alert asks
    roundedRectangle(each, buttonHeight, 20)
        .fill(goesOn ? lip : plainLip)
        .anchor(top)
        .at(x, y + 5)
        .into(panel);
    auto button =
        roundedRectangle(each, buttonHeight, 20).fill(goesOn ? key : plain).anchor(top).at(x, y).into(panel);
    auto label = text(labels[i], {.size = 24, .colour = goesOn ? white : ink, .bold = true});
    label.scale(std::min(1.0, (each - 20) / std::max(1.0, label.width())))
        .at(x, y + buttonHeight / 2)
        .into(panel);
    button.onRelease([i] { pressAlert(i); });
    if (count > 1) mustBeMeant(button);
  }
  return y + buttonHeight + margin;
}

void show(const ShownAlert& words) {
  Group layer = dialog() = group();
  layer.node()->aboveAll = true;
  layer.floating();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(grey(0, 0.5)).swallowTouches().into(layer);
  dropTouches();  // a finger that is down belongs to what the alert covers
  releaseAllTouches();

  Group panel = group().at(centreX, centreY).into(layer);
  auto rim = roundedRectangle(width, 100, 30).anchor(top).into(panel);
  auto ground = roundedRectangle(width - 12, 100, 24).fill(paper).anchor(top).at(0, 6).into(panel);
  const double height = addButtons(words.buttons, panel, addWords(words, panel));
  rim.size(width, height);
  ground.size(width - 12, height - 12);
  for (auto& part : panel.children()) part.y(part.y() - height / 2);
  panel.scale(0.9);
  move(panel, {.xScale = 1, .yScale = 1}, 200ms, {.easing = backOut});
}

}  // namespace

void alert(std::string title, std::string message, std::vector<std::string> buttons,
           std::function<void(int)> pressed) {
  if (buttons.empty()) buttons = {"OK"};
  waiting().push_back({{std::move(title), std::move(message), std::move(buttons)}, std::move(pressed)});
  if (waiting().size() > 1) return;
  show(waiting().front().words);
  // Nothing below hears a key. Where there is nothing to choose, the usual keys close it.
  keysGoOnlyTo([](const Key& key) {
    bool closes = key.name == "enter" || key.name == "space" || key.name == "escape" || key.name == "back";
    if (key.down && closes && waiting().front().words.buttons.size() == 1) pressAlert(0);
  });
}

std::vector<ShownAlert> shownAlerts() {
  std::vector<ShownAlert> all;
  for (auto& alert : waiting()) all.push_back(alert.words);
  return all;
}

void pressAlert(int button) {
  if (waiting().empty() || button < 0 || button >= int(waiting().front().words.buttons.size())) return;
  Waiting answered = std::move(waiting().front());
  waiting().pop_front();
  dialog().remove();
  if (waiting().empty())
    keysGoOnlyTo({});
  else
    show(waiting().front().words);
  if (!answered.pressed) return;
  guarded([&] {
    During here([&] { return "the answer to the alert " + answered.words.title; });
    answered.pressed(button);
  });
}

}  // namespace engine
