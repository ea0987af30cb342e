// Balloons drift around. A balloon that is touched says its number and joins the row.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::LearnCountingHandler {
namespace {

constexpr double scaleInRow = 0.65;  // the scale of a balloon in the row
constexpr double xInRow(int ordinal) { return 90 + 65. * ordinal; }
constexpr double rowY = 120;

Run run;
Object number, wellDone;
int total = 0;
std::vector<Object> balloons, row;  // `row`: in the order in which they were touched

const Path assets = sketchKit / "LearnCounting";

void sayNumber(int number, std::function<void()> then = {}) {
  const Sound sound = loadSound(sketchKit / ("sounds/" + std::to_string(number) + ".mp3"));
  if (then)
    run.say(sound, std::move(then));
  else
    run.playWithPriority(sound);
}

void countAloud(int from) {
  wellDone.hide();
  if (from > total) return;
  animateScale(row[from - 1], 1, scaleInRow, 400ms);
  sayNumber(from, [=] { countAloud(from + 1); });
}

void finish() {
  cheer(run);
  run.after(1200ms, [] { animateScale(wellDone.show().toFront(), 0.1, 1); });
  run.after(5000ms, [] { countAloud(1); });
}

void addBalloon() {
  auto balloon = run.add(picture(assets / ("balloons/" + std::to_string(random(1, 10)) + ".png")));
  bounce(balloon, 50);
  balloons.push_back(balloon);
  balloon.onPress([=] {
    const auto found = std::ranges::find(row, balloon);
    const int ordinal = int(found - row.begin()) + 1;
    sayNumber(ordinal);
    if (found != row.end()) return;
    row.push_back(balloon);
    flyTo(balloon, xInRow(ordinal), rowY, scaleInRow);
    if (ordinal == total) finish();
  });
}

// The number is drawn in front of the balloons, but a balloon behind it can still be touched.
bool isBalloonAt(double x, double y) {
  return std::ranges::any_of(balloons, [=](auto& balloon) { return balloon.bounds().holds(x, y); });
}

}  // namespace

void init(const Effect& effect) {
  print(" learnCountingHandler:init");
  const std::string name = effect["pngName"], file = builtInName(name).value_or(name);
  const double count = parseNumber(file.substr(0, file.rfind('.'))).value_or(0);
  if (count != int(count) || count < 1 || count > 10)
    return print("Counting needs a picture that is named after a number from 1 to 10");
  beginGame(run);
  total = int(count);
  row.clear();
  balloons.clear();

  buildBox(run, {{centreX + 8, 170, canvasWidth - 190, 5},
                 {centreX + 8, canvasHeight - 5, canvasWidth - 190, 5},
                 {100, centreY, 5, canvasHeight},
                 {canvasWidth - 85, centreY, 5, canvasHeight}});
  if (!effect["bgImg"].empty())
    showBackground(run, effectFile(effect["bgImg"] + ".png"), effect.number("bgX"), effect.number("bgY"));
  run.add(picture(assets / "layer1.png")).anchor(top).at(centreX + 10, 0).xScale(0.83);
  for (int ordinal = 1; ordinal <= total; ++ordinal)
    run.add(circle(27)).at(xInRow(ordinal), rowY).fill(Colour{0.95, 0.89, 0.75});
  wellDone = run.add(picture(assets / "welldone.png")).at(centreX, centreY).hide();
  number = run.add(picture(fileOf(name, "LearnCounting/", "effects/")));
  if (!number.loaded()) number.picture(sketchKit / "LearnWords/asset_delete.png");
  animateScale(number.at(canvasWidth - 195, centreY + 70), 0.1, 0.8);
  number.onTouch([](const Touch& touch) {
    if (!touch.began() || isBalloonAt(touch.x, touch.y)) return false;
    sayNumber(total);
    return true;
  });

  run.say(loadSound(sketchKit / "sounds/touchncount.mp3"), [] {
    sayNumber(total);
    for (int i = 0; i < total; ++i) addBalloon();
    number.toFront();
    animateScale(number, 2, 0.9);
  });
}

void removeItems() { run.end(); }

}  // namespace app::activities::LearnCountingHandler
