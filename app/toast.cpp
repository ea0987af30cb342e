#include "app/toast.h"

#include <algorithm>

#include "app/look.h"
#include "engine/text/typing.h"
#include "engine/touch/under.h"

namespace app {
namespace {

constexpr double lineWidth = 800;

// Those that are still there, the newest last. All stand in one place, so only that one shows.
std::vector<Group> bubbles;

void showNewest() {
  std::erase_if(bubbles, [](auto& bubble) { return !bubble.exists(); });
  for (auto& bubble : bubbles) bubble.visible(bubble == bubbles.back());
}

bool standsInList(const Object& object) {
  for (Group around = object.parent(); around.exists(); around = around.parent())
    if (Scroll(around).content().exists()) return true;
  return false;
}

// More than its very edge.
bool hides(const Box& bubble, const Box& control) {
  const double across = std::min(bubble.right, control.right) - std::max(bubble.left, control.left),
               down = std::min(bubble.bottom, control.bottom) - std::max(bubble.top, control.top);
  return across * down > 0.15 * control.width() * control.height();
}

// How much it would hide of what is touched next. What stands in a list can be scrolled away, and pictures
// that are touched are larger than any message.
int hiddenBy(const Box& bubble) {
  constexpr double tallest = 130;  // of a button with words
  int places = 0;
  for (double y = bubble.top; y < bubble.bottom; y += 10)
    for (double x = bubble.left; x < bubble.right; x += 20) {
      const Object met = listenerAt(x, y);
      const bool isControl = canBeTypedInto(met) || (isButton(met) && met.bounds().height() <= tallest);
      places += isControl && hides(bubble, met.bounds()) && !standsInList(met);
    }
  return places;
}

// To the other edge, where less of it lies there. Tells whether it has moved.
bool standAside(const Group& bubble) {
  const Box here = bubble.bounds();
  const double up = canvasHeight - 2 * bubble.y();
  const Box there{here.left, here.top + up, here.right, here.bottom + up};
  const int hidden = hiddenBy(here);
  const bool moves = hidden > 0 && hiddenBy(there) < hidden;
  if (moves) bubble.y(canvasHeight - bubble.y());
  return moves;
}

// At once, when the screen below has been built, and later: a button may come up on the next screen, or in a
// quiz that has to load first. Nobody can read what goes to and fro, so it gives way once on each screen.
void giveWay(const Group& bubble, Ms wait = 0ms, const std::string& goneOn = "") {
  after(wait, [=] {
    if (!bubble.exists()) return;
    const bool moves = currentScreen() != goneOn && standAside(bubble);
    giveWay(bubble, 500ms, moves ? currentScreen() : goneOn);
  });
}

}  // namespace

Group Toasts::bubble(const std::string& message, std::optional<Ms> time) const {
  constexpr double margin = 12;
  bool fits = measure(message, {.size = 22}).width < lineWidth;

  Group bubble = group().floating().name("toast");
  Text shown = text(message, {.size = 22, .width = fits ? 0 : lineWidth}).at(1, 1);
  // A message with the names of a whole class stays on the screen.
  const double y = std::min(canvasHeight * height_, canvasHeight - shown.height() / 2 - 2 * margin);
  bubble.at(canvasWidth * 0.5, y);
  roundedRectangle(shown.width() + 2 * margin, shown.height() + 2 * margin, 16)
      .fill(look::ink)
      .stroke(white, 3)
      .into(bubble);
  shown.into(bubble);

  bubbles.push_back(bubble);
  giveWay(bubble);
  bubble.alpha(0);
  move(bubble, {.alpha = 1}, 250ms, {.then = showNewest});
  if (time) after(*time, [this, bubble] { destroy(bubble); });
  return bubble;
}

void Toasts::showToo(const std::string& message, Ms time) const {
  static Group told;
  static std::string all;
  all = told.exists() ? all + "\n" + message : message;
  // What there is to say of a whole class would hide the screen: the oldest go first.
  while (all.size() > message.size() &&
         measure(all, {.size = 22, .width = lineWidth}).height > canvasHeight / 2)
    all.erase(0, all.find('\n') + 1);
  destroy(told);
  told = bubble(all, time);
}

void Toasts::showInstead(const std::string& message, Ms time) const {
  static Group told;
  destroy(told);
  told = bubble(message, time);
}

void Toasts::destroy(Group bubble) const {
  move(bubble, {.alpha = 0}, 250ms, {.then = [bubble] {
         bubble.remove();
         showNewest();
       }});
}

std::string makeRoom(const std::string& then) {
  return (canWrite(documents) ? "Please free some space on this device and "
                              : "Please allow the app to save files on this device and ") +
         then;
}

std::string whyNotRecorded(const Recording& recording) {
  return hasMicrophone() && !recording.wasOff() ? makeRoom() : "There is no microphone that could hear you.";
}

std::string whyNotFetched(const HttpAnswer& answer, const std::string& otherwise) {
  return answer.error == fileNotWritten ? makeRoom() : otherwise;
}

}  // namespace app
