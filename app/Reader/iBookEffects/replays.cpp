// Replays on a book's page what a child has recorded in the creator.
#include <cmath>

#include "app/Reader/iBookEffects/parts.h"
#include "app/effects/recorded.h"

namespace app::Reader::iBookEffects {
namespace {

struct Replay {
  RecordedEffects effects{PlayedIn::reader};
  std::vector<Object> pictures{};
};

objectAnimation recording(const Attributes& entry) {
  auto place = [&](const std::string& axis) {
    const double start = std::floor(entry.number("start" + axis, 0));
    return std::pair(start, std::floor(entry.number("end" + axis, start)));
  };
  objectAnimation effect{.isAnimated = "true", .effectName = entry["effectName"]};
  std::tie(effect.startX, effect.endX) = place("X");
  std::tie(effect.startY, effect.endY) = place("Y");
  effect.startScaleX = entry.number("startScaleX", 1);
  effect.startScaleY = entry.number("startScaleY", 1);
  effect.endScaleX = entry.number("endScaleX", effect.startScaleX);
  effect.endScaleY = entry.number("endScaleY", effect.startScaleY);
  effect.startAlpha = entry.number("startAlpha", 1);
  effect.endAlpha = entry.number("endAlpha", effect.startAlpha);
  effect.transitTime = entry.number("transitTime");
  effect.delay = entry.number("delay");
  return effect;
}

void start(const Effect& effect, Replay& replay) {
  for (auto& entry : effect.list("creatorAnimArr")) {
    const auto recorded = recording(entry);
    const std::string& name = recorded.effectName;
    if (name != "Hint" && !std::ranges::count(objectEffects, name)) continue;
    const Object& element = replay.pictures.emplace_back(picture(bookFile("effects/" + entry["pngName"])));
    replay.effects.play(element, recorded,
                        {.xScale = recorded.startScaleX,
                         .yScale = recorded.startScaleY,
                         .rotation = entry.number("rotation", 0),
                         .alpha = recorded.startAlpha});
  }
}

}  // namespace

Player creatorAnimations() {
  auto replay = std::make_shared<Replay>();
  return {.start = [=](const Effect& effect) { start(effect, *replay); },
          .stop =
              [=] {
                replay->effects.stop();
                for (auto& picture : std::exchange(replay->pictures, {})) picture.remove();
              }};
}

}  // namespace app::Reader::iBookEffects
