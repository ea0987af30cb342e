#include "app/simpleSpineHandler.h"

namespace app::simpleSpineHandler {

static Character shown;
static Listener steps;

Group init(const Config& config) {
  removeAll();
  const Path folder = "spine_example/" + config.charName;
  shown = character(readFile(folder / "skeleton.json").value_or(""), [=](const std::string& attachment) {
    return picture(folder / "Images" / (attachment + ".png"));
  });
  shown.group().at(config.x, config.y).scale(config.xScale, config.yScale);
  shown.animate(config.animation);
  steps = everyFrame([last = now()]() mutable { shown.step(now() - std::exchange(last, now())); });
  return shown.group();
}

void removeAll() {
  steps.remove();
  std::exchange(shown, {}).remove();
}

}  // namespace app::simpleSpineHandler
