#include "app/toast.h"

#include <algorithm>

#include "app/look.h"
#include "engine/text/typing.h"
#include "engine/touch/hit_test.h"

namespace app {
namespace {

constexpr double lineWidth = 800;

// All message bubbles that still exist, the newest last. Most of them would cover each other, so only the
// newest is visible.
std::vector<Group> bubbles;

void showNewest() {
  std::erase_if(bubbles, [](auto& bubble) { return !bubble.exists(); });
  for (auto& bubble : bubbles) bubble.visible(bubble == bubbles.back());
}

bool isInScrollView(const Object& object) {
  for (Group around = object.parent(); around.exists(); around = around.parent())
    if (Scroll(around).content().exists()) return true;
  return false;
}

// Whether the bubble covers more than the edge of a control.
bool covers(const Box& bubble, const Box& control) {
  const double width = std::min(bubble.right, control.right) - std::max(bubble.left, control.left),
               height = std::min(bubble.bottom, control.bottom) - std::max(bubble.top, control.top);
  return width * height > 0.15 * control.width() * control.height();
}

// Returns at how many points of a grid a bubble with these bounds would cover a control. Ignores controls in
// lists, because the user can scroll them away from the bubble. Also ignores buttons that are taller than
// `tallest`, because the bubble usually leaves a part of them free to touch.
int countCovered(const Box& bubble) {
  constexpr double tallest = 130;
  int points = 0;
  for (double y = bubble.top; y < bubble.bottom; y += 10)
    for (double x = bubble.left; x < bubble.right; x += 20) {
      const Object target = listenerAt(x, y);
      const bool isControl =
          canBeTypedInto(target) || (isButton(target) && target.bounds().height() <= tallest);
      points += isControl && covers(bubble, target.bounds()) && !isInScrollView(target);
    }
  return points;
}

// Moves the bubble to the opposite edge if it covers less there. Returns whether it has moved.
bool moveAside(const Group& bubble) {
  const Box here = bubble.bounds();
  const double up = canvasHeight - 2 * bubble.y();
  const Box there{here.left, here.top + up, here.right, here.bottom + up};
  const int covered = countCovered(here);
  const bool moves = covered > 0 && countCovered(there) < covered;
  if (moves) bubble.y(canvasHeight - bubble.y());
  return moves;
}

// Checks at once and then repeatedly whether the bubble covers a control: one may appear on the next screen,
// or in a quiz that is still loading. The bubble moves only once on each screen, so that it stays readable.
void avoidControls(const Group& bubble, Ms wait = 0ms, const std::string& lastMovedOn = "") {
  after(wait, [=] {
    if (!bubble.exists()) return;
    const bool moves = currentScreen() != lastMovedOn && moveAside(bubble);
    avoidControls(bubble, 500ms, moves ? currentScreen() : lastMovedOn);
  });
}

}  // namespace

Group Toasts::bubble(const std::string& message, std::optional<Ms> time) const {
  constexpr double margin = 12;
  bool fits = measure(message, {.size = 22}).width < lineWidth;

  Group bubble = group().floating().name("toast");
  Text label = text(message, {.size = 22, .width = fits ? 0 : lineWidth}).at(1, 1);
  // A message with the names of a whole class must not leave the screen.
  const double y = std::min(canvasHeight * y_, canvasHeight - label.height() / 2 - 2 * margin);
  bubble.at(canvasWidth * 0.5, y);
  roundedRectangle(label.width() + 2 * margin, label.height() + 2 * margin, 16)
      .fill(look::ink)
      .stroke(white, 3)
      .into(bubble);
  label.into(bubble);

  bubbles.push_back(bubble);
  avoidControls(bubble);
  bubble.alpha(0);
  move(bubble, {.alpha = 1}, 250ms, {.then = showNewest});
  if (time) after(*time, [this, bubble] { destroy(bubble); });
  return bubble;
}

void Toasts::showAppended(const std::string& message, Ms time) const {
  static Group last;
  static std::string all;
  all = last.exists() ? all + "\n" + message : message;
  // The messages about a whole class would cover the screen, so the oldest are dropped.
  while (all.size() > message.size() &&
         measure(all, {.size = 22, .width = lineWidth}).height > canvasHeight / 2)
    all.erase(0, all.find('\n') + 1);
  destroy(last);
  last = bubble(all, time);
}

void Toasts::showInstead(const std::string& message, Ms time) const {
  static Group last;
  destroy(last);
  last = bubble(message, time);
}

void Toasts::destroy(Group bubble) const {
  move(bubble, {.alpha = 0}, 250ms, {.then = [bubble] {
         bubble.remove();
         showNewest();
       }});
}

std::string freeSpaceHint(const std::string& then) {
  return (canWrite(documents) ? "Please free some space on this device and "
                              : "Please allow the app to save files on this device and ") +
         then;
}

std::string recordingErrorText(const Recording& recording) {
  return !recording.wasMicrophoneOff() && hasMicrophone() ? freeSpaceHint()
                                                          : "There is no microphone, or it is switched off.";
}

std::string downloadErrorText(const HttpResponse& response, const std::string& otherwise) {
  return response.error == fileNotWritten ? freeSpaceHint() : otherwise;
}

}  // namespace app
