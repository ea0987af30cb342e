#include "app/toast.h"

#include <algorithm>

#include "app/look.h"

namespace app {
namespace {

// Those that are still there, the newest last. All stand in one place, so only that one shows.
std::vector<Group> bubbles;

void showNewest() {
  std::erase_if(bubbles, [](auto& bubble) { return !bubble.exists(); });
  for (auto& bubble : bubbles) bubble.visible(bubble == bubbles.back());
}

}  // namespace

Group Toasts::show(const std::string& message, std::optional<Ms> time) const {
  constexpr double lineWidth = 800, margin = 12;
  bool fits = measure(message, {.size = 22}).width < lineWidth;

  Group bubble = group().floating().at(canvasWidth * 0.5, canvasHeight * height_).name("toast");
  Text shown = text(message, {.size = 22, .width = fits ? 0 : lineWidth}).at(1, 1);
  roundedRectangle(shown.width() + 2 * margin, shown.height() + 2 * margin, 16)
      .fill(look::ink)
      .stroke(white, 3)
      .into(bubble);
  shown.into(bubble);

  bubbles.push_back(bubble);
  bubble.alpha(0);
  move(bubble, {.alpha = 1}, 250ms, {.then = showNewest});
  if (time) after(*time, [this, bubble] { destroy(bubble); });
  return bubble;
}

void Toasts::destroy(Group bubble) const {
  move(bubble, {.alpha = 0}, 250ms, {.then = [bubble] {
         bubble.remove();
         showNewest();
       }});
}

}  // namespace app
