// A slate to write on, beside a robot that shows and says the thing. The child draws freely: nothing is
// judged.
#include "app/activities/activities.h"
#include "app/activities/pen.h"

namespace app::activities::sketchKitHandler {
namespace {

Run run;
FingerPen pen;
Text caption;
Object colourButton;

void takeColour(Colour colour) {
  pen.pen.colour = colour;
  colourButton.tint(colour);
}

void wipe() {
  pen.wipe();
  takeColour(anyInk());
  caption.colour(pen.pen.colour).toFront();
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "drawType pngName")) return;
  run.begin();
  const std::string kind = effect["drawType"], name = effect["pngName"], folder = subjectFolder(kind);
  const Colour ink = anyInk();

  auto area = run.add(rectangle(580, 600)).at(370, centreY).alpha(0).touchableWhenClear();
  area.onTouch([](const Touch& touch) { pen.follow(touch); });
  if (effect.has("bgImg"))
    showBackground(run, bookFile(effect["bgImg"]), effect.number("bgX"), effect.number("bgY"));
  run.add(picture(sketchKit / (random(0, 1) ? "robo.png" : "robo2.png"))).at(734, 430).scale(0.8);
  run.add(picture(sketchKit / "slate.png")).at(370, centreY);
  if (kind == "small")
    run.add(picture(sketchKit / "small/4lines.png")).at(380, 340).scale(0.6, 1.1).alpha(0.5);
  colourButton = run.add(picture(sketchKit / "color.png")).at(100, 584).scale(0.8, 1).tint(ink);
  run.add(picture(fileOf(name, folder, "effects/", ".png"))).at(362, centreY);
  auto thing = run.add(picture(fileOf(name, folder, "effects/", "_pic.png"))).at(819, 467).scale(0.65);
  caption = run.add(text(effect["pngText"], {.size = 29, .colour = ink}));
  caption.at(819, 602).xScale(kind == "patterns" ? 0.9 : 1);
  auto eraser = run.add(picture(sketchKit / "eraser.png")).at(100, 100).scale(0.8, 1);

  pen.begin(run, kind == "object" ? 14 : 30, ink);
  pen.button(eraser, wipe);
  pen.button(colourButton, [] { takeColour(anyInk()); });

  run.after(1000ms, [=, sound = fileOf(effect["spellSndName"], folder, "")] {
    const Sound word = loadSound(sound);
    run.play(word);
    speaks(run, thing, word);
  });
}

void removeItems() { run.end(); }

}  // namespace app::activities::sketchKitHandler
