#include "app/simpleSpineHandler.h"

#include "app/effects/createSpine.h"

namespace app::simpleSpineHandler {

static Spine shown;

Group init(const Config& config) {
  removeAll();
  const std::string folder = "spine_example/" + config.charName;
  shown = createSpine({.jsonPath = folder + "/skeleton.json",
                       .assetsPath = folder + "/Images",
                       .sourcePath = resources,
                       .x = config.x,
                       .y = config.y,
                       .xScale = config.xScale,
                       .yScale = config.yScale,
                       .animation = config.animation});
  return shown.getInstance();
}

void removeAll() { std::exchange(shown, {}).removeIt(); }

}  // namespace app::simpleSpineHandler
