// The screen of the tutorials: three levels, and a moving animal. Each level is a pack, which is downloaded
// when the level is first chosen.
#include "app/course/easy_touch.h"
#include "app/course/pack.h"
#include "app/course/screens.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/results.h"
#include "app/simpleSpineHandler.h"

namespace app::tutorials {
namespace {

struct Level {
  const char *subject, *pack, *picture;
};
constexpr Level levels[]{{"Basic", "content_org_basic", "assets/tutorials_basic.png"},
                         {"Intermediate", "content_org_int", "assets/tutorials_intermediate.png"},
                         {"Advanced", "content_org_advance", "assets/tutorials_advance.png"}};

struct Animal {
  const char* name;
  std::vector<const char*> animations;
  double xScale, yScale, x, y;
};
const Animal animals[]{{"crab", {"run", "walk"}, 0.5, 0.5, 512, 664},
                       {"fish", {"swim"}, -0.3, 0.3, 712, 634},
                       {"bee", {"fly"}, 0.5, 0.5, 802, 262},
                       {"dolphin", {"happy"}, 0.4, 0.4, 712, 634},
                       {"snail", {"happy", "crawl"}, 0.5, 0.5, 292, 674}};

Group page;

void choose(const Level& level) {
  subjectName = level.subject;
  classCode = level.pack;
  if (course::topics()) return goTo("topics_layout");
  startProgressDialog("Downloading required files");
  parseHandlerPBF->downloadTutorialData(usersessiondata, withServer("tallowin/co/"s + level.pack + ".zip"));
}

void showAnimal() {
  auto& animal = animals[random(1, std::size(animals)) - 1];
  const int number = animal.animations.size() > 1 ? random(1, int(animal.animations.size())) : 1;
  simpleSpineHandler::init({.charName = animal.name,
                            .animation = animal.animations[number - 1],
                            .x = animal.x,
                            .y = animal.y,
                            .xScale = animal.xScale,
                            .yScale = animal.yScale});
}

}  // namespace

void load() {
  callNextSceneOnDataDownloadComplete = [] { goTo("topics_layout"); };
}

void create() {
  page = group();
  picture("assets/scene.png").at(centreX, centreY).into(page);
  double x = centreX - 300;
  for (auto& level : levels) {
    ignoreAccidentalTaps(
        course::easyToTouch(picture(level.picture).at(x, centreY).into(page), [&level] { choose(level); }));
    x += 300;
  }
  ignoreAccidentalTapsAtFirst(picture("assets/back.png").at(40, 44).into(page))
      .onRelease([] { goTo("creator_option"); }, anywhere);
  showAnimal();
}

void exit() {
  page.remove();
  simpleSpineHandler::removeAll();
}

}  // namespace app::tutorials
