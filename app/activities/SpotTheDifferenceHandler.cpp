// Two scenes side by side that aren't quite the same: the child touches what differs.
#include <algorithm>

#include "app/Log.h"
#include "app/activities/activities.h"
#include "app/activities/parts.h"
#include "app/look.h"
#include "app/main.h"

namespace app::activities::SpotTheDifferenceHandler {
namespace {

struct Place {
  double x, y;
};
struct Difference {
  Place one, other;  // in either scene
  double size;
  bool isFound;
};

Run run;
std::vector<Difference> differences;
int left = 0;
bool isOver = false;  // all found, or shown
Text remaining;
Object remainingPlate;
Object solve;
Group ticks;
Object cross;
Timer crossGoes;

// A ring, so that one still sees what differs.
void tick(const Difference& difference) {
  for (auto& place : {difference.one, difference.other})
    picture("Reader/assets/right.png", difference.size, difference.size).at(place.x, place.y).into(ticks);
}

// ---- The lines below the scenes, each on a plate that is as long as its words ----

constexpr double lineY = 642, edge = 22, plateHeight = 50;

Object layPlate(const Text& line) {
  return run.add(look::plate(line.width() + 28, plateHeight)).at(line.x(), line.y());
}

void tell(const std::string& words) {
  remaining.text(words).x(canvasWidth - edge - remaining.width() / 2);
  remainingPlate.size(remaining.width() + 28, plateHeight).x(remaining.x());
}

void end() {
  isOver = true;
  solve.alpha(0.5);
}

void touchDifference(Difference& difference) {
  if (isOver) return Log::show("Question solved.");
  if (difference.isFound) return Log::show("Already Identified this object");
  difference.isFound = true;
  tick(difference);
  tell("Objects Remaining: " + std::to_string(--left));
  if (left > 0) return;
  remaining.textSize(25);  // beside the button
  tell("Hurray completed the puzzle");
  end();
  StarEffect();
}

void touchBeside(const Touch& touch) {
  if (isOver) return;
  cross.remove();
  crossGoes.cancel();
  run.tell("Reader/sounds/wrong.wav");
  cross = run.add(picture("Reader/assets/wrong.png")).at(touch.x, touch.y).scale(0.1);
  move(cross, {.xScale = 1, .yScale = 1}, 500ms, {.easing = expoOut});
  crossGoes = run.after(1500ms, [] { cross.remove(); });
}

void showAll() {
  if (isOver) return;
  for (auto& tick : ticks.children()) tick.remove();
  for (auto& difference : differences) tick(difference);
  end();
}

void layArea(const Place& place, const Attributes& entry, std::size_t index) {
  auto area = run.add(rectangle(entry.number("w", 0), entry.number("h", 0))).at(place.x, place.y);
  area.alpha(0).touchableWhenClear();
  onLift(area, [=] { touchDifference(differences[index]); });
}

}  // namespace

void init(const Effect& effect) {
  auto& entries = effect.list("coordinates");
  if (effect["pngName"].empty() || entries.empty())
    return Log::show("Nil or Insufficient Parameters passed aborting..");
  beginGame(run);
  differences.clear();
  left = int(entries.size());
  isOver = false;

  if (!effect["bgImg"].empty()) showBackground(run, effectFile(effect["bgImg"]));
  // The author's tool writes the name with its ending.
  const Path file = effectFile(effect["pngName"]), usual = effectFile(effect["pngName"] + ".png");
  run.add(picture(fileExists(usual) || !fileExists(file) ? usual : file)).anchor(engine::left).at(0, centreY);
  const TextStyle letters{.size = 30, .colour = look::ink};
  Text limit = run.add(text("No time limit", letters));
  layPlate(limit.at(edge + limit.width() / 2, lineY));
  limit.toFront();
  remaining = run.add(text("", letters)).y(lineY);
  remainingPlate = layPlate(remaining);
  remaining.toFront();
  tell("Objects Remaining: " + std::to_string(left));
  solve = run.add(picture("Reader/assets/solve.png")).anchor(bottom).at(centreX, canvasHeight - 15);
  onLift(solve, showAll);
  onLift(run.add(rectangle(1014, 512)).at(centreX, centreY).alpha(0).touchableWhenClear(), touchBeside);
  for (auto& entry : entries) {
    const Place one{entry.number("origX", 0), entry.number("origY", 0)},
        other{entry.number("diffX", 0), entry.number("diffY", 0)};
    layArea(one, entry, differences.size());
    layArea(other, entry, differences.size());
    const double size = std::max({60.0, entry.number("w", 0), entry.number("h", 0)}) + 20;
    differences.push_back({one, other, size, entry["isAlreadyFound"] != "false"});
  }
  ticks = run.add(group());
}

void removeItems() { run.end(); }

}  // namespace app::activities::SpotTheDifferenceHandler
