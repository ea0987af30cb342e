// The child traces a letter, a number or a drawing on a slate, beside a robot that shows and names it. The
// result isn't checked.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/pen.h"

namespace app::activities::sketchKitHandler {
namespace {

Run run;
Crayon crayon;

// Darkens the colour, if necessary, so that text is readable on a light background.
Colour textColour(Colour ink) {
  const double light = 0.3 * ink.r + 0.59 * ink.g + 0.11 * ink.b, shade = std::min(1.0, 0.38 / light);
  return {ink.r * shade, ink.g * shade, ink.b * shade};
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "drawType pngName")) return;
  beginGame(run);
  const std::string kind = effect["drawType"], name = effect["pngName"], folder = subjectFolder(kind);

  auto area = run.add(rectangle(580, 600)).at(370, centreY).alpha(0).touchableWhenClear();
  area.onTouch([](const Touch& touch) { crayon.follow(touch); });
  if (effect.has("bgImg"))
    showBackground(run, bookFile(effect["bgImg"]), effect.number("bgX"), effect.number("bgY"));
  run.add(picture(sketchKit / (random(0, 1) ? "robo.png" : "robo2.png"))).at(734, 430).scale(0.8);
  run.add(picture(sketchKit / "slate.png")).at(370, centreY);
  if (kind == "small")
    run.add(picture(sketchKit / "small/4lines.png")).at(380, 340).scale(0.6, 1.1).alpha(0.5);
  auto colourButton = run.add(picture(sketchKit / "color.png")).at(100, 584).scale(0.8, 1);
  run.add(picture(fileOf(name, folder, "effects/", ".png"))).at(362, centreY);
  auto wordPicture = run.add(picture(fileOf(name, folder, "effects/", "_pic.png"))).at(819, 467).scale(0.65);
  Text caption = run.add(textWithin(effect["pngText"], {.size = 29}, 240, 64));
  caption.at(819, 602).xScale(kind == "patterns" ? 0.9 : 1);
  auto eraser = run.add(picture(sketchKit / "eraser.png")).at(100, 100).scale(0.8, 1);
  crayon.begin(run, kind == "object" ? 14 : 30, colourButton, eraser,
               [=](Colour ink) { caption.colour(textColour(ink)); });

  run.after(1000ms, [=, word = soundOf(effect["spellSndName"], folder)] {
    run.playWithPriority(word);
    playOnPress(run, wordPicture, word);
  });
}

void removeItems() { run.end(); }

}  // namespace app::activities::sketchKitHandler
