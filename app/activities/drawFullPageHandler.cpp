// The child draws over a picture, within a frame on the page.
#include "app/activities/activities.h"
#include "app/activities/pen.h"

namespace app::activities::drawFullPageHandler {
namespace {

Run run;
Crayon crayon;

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "drawType pngName frameW frameH")) return;
  beginGame(run);
  const std::string kind = effect["drawType"], folder = subjectFolder(kind), sound = effect["spellSndName"];

  auto frame = run.add(rectangle(effect.number("frameW", 0), effect.number("frameH", 0))).alpha(0.5);
  frame.at(effect.number("x", centreX), effect.number("y", centreY));
  frame.onTouch([](const Touch& touch) { crayon.follow(touch); });
  if (effect.has("bgImg"))
    showBackground(run, bookFile(effect["bgImg"]), effect.number("bgX"), effect.number("bgY"));
  auto colourButton = run.add(picture(sketchKit / "color.png")).at(100, 654).scale(0.6);
  run.add(picture(fileOf(effect["pngName"], folder, "effects/", ".png"))).at(362, centreY);
  auto eraser = run.add(picture(sketchKit / "eraser.png")).at(200, 654).scale(0.6);
  crayon.begin(run, kind == "object" ? 10 : 30, colourButton, eraser);
  crayon.pen.colour.a = effect.number("startAlpha", 1);

  if (!sound.empty() && sound != "sound/nil.mp3")
    run.after(1000ms, [word = soundOf(sound, folder)] { run.playWithPriority(word); });
}

void removeItems() { run.end(); }

}  // namespace app::activities::drawFullPageHandler
