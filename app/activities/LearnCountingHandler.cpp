// Balloons drift about, and each one that is touched says its number and joins the row.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::LearnCountingHandler {
namespace {

constexpr double counted = 0.65;  // the size of a balloon in the row
constexpr double placeInRow(int number) { return 90 + 65. * number; }
constexpr double rowY = 120;

Run run;
Object number, wellDone;
int all = 0;
std::vector<Object> balloons, row;  // the row: in the order in which they were touched

const Path here = sketchKit / "LearnCounting";

void sayNumber(int number, std::function<void()> then = {}) {
  const Sound sound = loadSound(sketchKit / ("sounds/" + std::to_string(number) + ".mp3"));
  if (then)
    run.say(sound, std::move(then));
  else
    run.tell(sound);
}

void countAloud(int from) {
  wellDone.hide();
  if (from > all) return;
  swell(row[from - 1], 1, counted, 400ms);
  sayNumber(from, [=] { countAloud(from + 1); });
}

void finish() {
  cheer(run);
  run.after(1200ms, [] { swell(wellDone.show().toFront(), 0.1, 1); });
  run.after(5000ms, [] { countAloud(1); });
}

void addBalloon() {
  auto balloon = run.add(picture(here / ("balloons/" + std::to_string(random(1, 10)) + ".png")));
  bounce(balloon, 50);
  balloons.push_back(balloon);
  balloon.onPress([=] {
    const auto known = std::ranges::find(row, balloon);
    const int place = int(known - row.begin()) + 1;
    sayNumber(place);
    if (known != row.end()) return;
    row.push_back(balloon);
    takeOut(balloon, placeInRow(place), rowY, counted);
    if (place == all) finish();
  });
}

// One always reads how many there are, and a balloon behind the number can be touched all the same.
bool isBalloonAt(double x, double y) {
  return std::ranges::any_of(balloons, [=](auto& balloon) { return balloon.bounds().holds(x, y); });
}

}  // namespace

void init(const Effect& effect) {
  print(" learnCountingHandler:init");
  const std::string name = effect["pngName"], file = ownName(name).value_or(name);
  const double count = textNumber(file.substr(0, file.rfind('.'))).value_or(0);
  if (count != int(count) || count < 1 || count > 10)
    return print("Counting takes a picture that is named after a number from 1 to 10");
  beginGame(run);
  all = int(count);
  row.clear();
  balloons.clear();

  buildBox(run, {{centreX + 8, 170, canvasWidth - 190, 5},
                 {centreX + 8, canvasHeight - 5, canvasWidth - 190, 5},
                 {100, centreY, 5, canvasHeight},
                 {canvasWidth - 85, centreY, 5, canvasHeight}});
  if (!effect["bgImg"].empty())
    showBackground(run, effectFile(effect["bgImg"] + ".png"), effect.number("bgX"), effect.number("bgY"));
  run.add(picture(here / "layer1.png")).anchor(top).at(centreX + 10, 0).xScale(0.83);
  for (int place = 1; place <= all; ++place)
    run.add(circle(27)).at(placeInRow(place), rowY).fill(Colour{0.95, 0.89, 0.75});
  wellDone = run.add(picture(here / "welldone.png")).at(centreX, centreY).hide();
  number = run.add(picture(fileOf(name, "LearnCounting/", "effects/")));
  if (!number.loaded()) number.picture(sketchKit / "LearnWords/asset_delete.png");
  swell(number.at(canvasWidth - 195, centreY + 70), 0.1, 0.8);
  number.onTouch([](const Touch& touch) {
    if (!touch.began() || isBalloonAt(touch.x, touch.y)) return false;
    sayNumber(all);
    return true;
  });

  run.say(loadSound(sketchKit / "sounds/touchncount.mp3"), [] {
    sayNumber(all);
    for (int i = 0; i < all; ++i) addBalloon();
    number.toFront();
    swell(number, 2, 0.9);
  });
}

void removeItems() { run.end(); }

}  // namespace app::activities::LearnCountingHandler
