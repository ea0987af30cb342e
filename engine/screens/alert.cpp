// Alerts are composed of stage objects. One is shown at a time, above everything; the others are queued.
#include "engine/screens/alert.h"

#include <algorithm>
#include <deque>

#include "engine/base/error_context.h"
#include "engine/base/events.h"
#include "engine/stage/move.h"
#include "engine/stage/node.h"
#include "engine/text/text.h"
#include "engine/text/typing.h"
#include "engine/touch/accidental_taps.h"
#include "engine/widgets/scroll.h"

namespace engine {
namespace {

constexpr double width = 560, margin = 30, inner = width - 2 * margin, buttonHeight = 56, gap = 14;
constexpr double maxMessageHeight = 360;  // longer messages scroll
constexpr Colour ink{0.28, 0.19, 0.11}, paper{1, 0.97, 0.91}, titleColour{1, 0.79, 0.24},
    mainColour{0.16, 0.5, 0.23}, mainEdge{0.17, 0.36, 0.16}, plainColour{0.97, 0.87, 0.68},
    plainEdge{0.76, 0.64, 0.43};

struct QueuedAlert {
  ShownAlert texts;
  std::function<void(int)> pressed;
};
std::deque<QueuedAlert>& alertQueue() {
  static std::deque<QueuedAlert> all;
  return all;
}
Group& dialog() {
  static Group shown;
  return shown;
}

// Adds title and message from the panel's upper edge down. Returns where the buttons start.
double addTexts(const ShownAlert& texts, const Group& panel) {
  double y = margin;
  if (!texts.title.empty()) {
    auto title =
        text(texts.title, {.size = 30, .width = inner, .colour = ink, .bold = true, .align = Align::centre});
    const double high = title.height() + margin;
    roundedRectangle(width - 12, high, 24).fill(titleColour).anchor(top).at(0, 6).into(panel);
    rectangle(width - 12, high / 2).fill(titleColour).anchor(top).at(0, 6 + high / 2).into(panel);
    title.anchor(top).at(0, 6 + margin / 2).into(panel).toFront();
    y += title.height() + margin;
  }
  auto message = text(texts.message, {.size = 22, .width = inner, .colour = ink, .align = Align::centre});
  if (message.height() <= maxMessageHeight) {
    message.anchor(top).at(0, y).into(panel);
  } else {
    Scroll view = scrollView({.width = inner, .height = maxMessageHeight, .bar = true});
    view.anchor(top).at(0, y).into(panel);
    message.anchor(topLeft).into(view.content());
  }
  return y + std::min(maxMessageHeight, message.height()) + margin;
}

// Adds the buttons: in a row if all labels fit, otherwise one below the other. Returns where the panel ends.
double addButtons(const std::vector<std::string>& labels, const Group& panel, double y) {
  const double count = double(labels.size()), widthInRow = (inner - gap * (count - 1)) / count;
  const bool inRow = std::ranges::all_of(labels, [&](auto& label) {
    return measure(label, {.size = 24, .bold = true}).width + 30 <= widthInRow;
  });
  const double buttonWidth = inRow ? std::min(widthInRow, 240.0) : inner;
  for (int i = 0; i < int(labels.size()); ++i) {
    const double x = inRow ? (i - (count - 1) / 2) * (buttonWidth + gap) : 0;
    if (i > 0 && !inRow) y += buttonHeight + gap;
    const bool isMain = i + 1 == int(labels.size());  // the last button confirms, so it stands out
    roundedRectangle(buttonWidth, buttonHeight, 20)
        .fill(isMain ? mainEdge : plainEdge)
        .anchor(top)
        .at(x, y + 5)
        .into(panel);
    auto button = roundedRectangle(buttonWidth, buttonHeight, 20)
                      .fill(isMain ? mainColour : plainColour)
                      .anchor(top)
                      .at(x, y)
                      .into(panel);
    auto label = text(labels[i], {.size = 24, .colour = isMain ? white : ink, .bold = true});
    label.scale(std::min(1.0, (buttonWidth - 20) / std::max(1.0, label.width())))
        .at(x, y + buttonHeight / 2)
        .into(panel);
    button.onRelease([i] { pressAlert(i); });
    if (count > 1) ignoreAccidentalTaps(button);
  }
  return y + buttonHeight + margin;
}

void show(const ShownAlert& texts) {
  Group layer = dialog() = group();
  layer.node()->aboveAll = true;
  layer.floating();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(grey(0, 0.5)).swallowTouches().into(layer);
  cancelTouches();  // current touches belong to objects that the alert covers
  releaseAllTouches();

  Group panel = group().at(centreX, centreY).into(layer);
  auto frame = roundedRectangle(width, 100, 30).anchor(top).into(panel);
  auto background = roundedRectangle(width - 12, 100, 24).fill(paper).anchor(top).at(0, 6).into(panel);
  const double height = addButtons(texts.buttons, panel, addTexts(texts, panel));
  frame.size(width, height);
  background.size(width - 12, height - 12);
  for (auto& part : panel.children()) part.y(part.y() - height / 2);
  panel.scale(0.9);
  move(panel, {.xScale = 1, .yScale = 1}, 200ms, {.easing = backOut});
}

}  // namespace

void alert(std::string title, std::string message, std::vector<std::string> buttons,
           std::function<void(int)> pressed) {
  if (buttons.empty()) buttons = {"OK"};
  alertQueue().push_back({{std::move(title), std::move(message), std::move(buttons)}, std::move(pressed)});
  if (alertQueue().size() > 1) return;
  show(alertQueue().front().texts);
  // Nothing below the alert gets keys. If the alert has only one button, the keys Enter, Space, Escape and
  // Back close it.
  setExclusiveKeyHandler([](const Key& key) {
    bool closes = key.name == "enter" || key.name == "space" || key.name == "escape" || key.name == "back";
    if (key.down && closes && alertQueue().front().texts.buttons.size() == 1) pressAlert(0);
  });
}

std::vector<ShownAlert> shownAlerts() {
  std::vector<ShownAlert> all;
  for (auto& alert : alertQueue()) all.push_back(alert.texts);
  return all;
}

void pressAlert(int button) {
  if (alertQueue().empty() || button < 0 || button >= int(alertQueue().front().texts.buttons.size())) return;
  QueuedAlert answered = std::move(alertQueue().front());
  alertQueue().pop_front();
  dialog().remove();
  if (alertQueue().empty())
    setExclusiveKeyHandler({});
  else
    show(alertQueue().front().texts);
  if (!answered.pressed) return;
  guarded([&] {
    ErrorContext here([&] { return "the answer to the alert " + answered.texts.title; });
    answered.pressed(button);
  });
}

}  // namespace engine
