#include "app/simpleSpineHandler.h"

namespace app::simpleSpineHandler {

static Character shown;
static Listener frameListener;

Group init(const Config& config) {
  removeAll();
  const Path folder = "spine_example/" + config.charName;
  shown = character(readFile(folder / "skeleton.json").value_or(""), [=](const std::string& attachment) {
    return picture(folder / "Images" / (attachment + ".png"));
  });
  shown.group().at(config.x, config.y).scale(config.xScale, config.yScale);
  shown.animate(config.animation);
  frameListener = everyFrame([last = now()]() mutable { shown.step(now() - std::exchange(last, now())); });
  return shown.group();
}

void removeAll() {
  frameListener.remove();
  std::exchange(shown, {}).remove();
}

}  // namespace app::simpleSpineHandler
