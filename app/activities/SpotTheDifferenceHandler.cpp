// Two scenes side by side with small differences, which the child has to touch.
#include <algorithm>

#include "app/Log.h"
#include "app/activities/activities.h"
#include "app/activities/parts.h"
#include "app/look.h"
#include "app/main.h"

namespace app::activities::SpotTheDifferenceHandler {
namespace {

struct Point {
  double x, y;
};
struct Difference {
  Point original, changed;  // its position in each scene
  double size;              // of the rings that mark it
  bool isFound;
};

Run run;
std::vector<Difference> differences;
int remainingCount = 0;
bool isOver = false;  // the child has found all differences, or had them shown
Text status;
Object statusPlate;
Object solveButton;
Group marks;
Object cross;
Timer crossTimer;

// Draws a ring around a difference in both scenes.
void mark(const Difference& difference) {
  for (auto& [x, y] : {difference.original, difference.changed})
    picture("Reader/assets/right.png", difference.size, difference.size).at(x, y).into(marks);
}

// ---- The text lines below the scenes, each on a plate that fits its width ----

constexpr double lineY = 642, edge = 22, plateHeight = 50;

Object addPlate(const Text& line) {
  return run.add(look::plate(line.width() + 28, plateHeight)).at(line.x(), line.y());
}

void showStatus(const std::string& words) {
  status.text(words).x(canvasWidth - edge - status.width() / 2);
  statusPlate.size(status.width() + 28, plateHeight).x(status.x());
}

void end() {
  isOver = true;
  solveButton.alpha(0.5);
}

void touchDifference(Difference& difference) {
  if (isOver) return Log::show("Question solved.");
  if (difference.isFound) return Log::show("Already Identified this object");
  difference.isFound = true;
  mark(difference);
  showStatus("Objects Remaining: " + std::to_string(--remainingCount));
  if (remainingCount > 0) return;
  status.textSize(25);  // fits beside the button
  showStatus("Hurray completed the puzzle");
  end();
  StarEffect();
}

void touchWrongPlace(const Touch& touch) {
  if (isOver) return;
  cross.remove();
  crossTimer.cancel();
  run.playWithPriority("Reader/sounds/wrong.wav");
  cross = run.add(picture("Reader/assets/wrong.png")).at(touch.x, touch.y).scale(0.1);
  move(cross, {.xScale = 1, .yScale = 1}, 500ms, {.easing = expoOut});
  crossTimer = run.after(1500ms, [] { cross.remove(); });
}

void showAll() {
  if (isOver) return;
  for (auto& ring : marks.children()) ring.remove();
  for (auto& difference : differences) mark(difference);
  end();
}

void addTouchArea(const Point& centre, const Attributes& entry, std::size_t index) {
  auto area = run.add(rectangle(entry.number("w", 0), entry.number("h", 0))).at(centre.x, centre.y);
  area.alpha(0).touchableWhenClear();
  onTouchUp(area, [=] { touchDifference(differences[index]); });
}

}  // namespace

void init(const Effect& effect) {
  auto& entries = effect.list("coordinates");
  if (effect["pngName"].empty() || entries.empty())
    return Log::show("Nil or Insufficient Parameters passed aborting..");
  beginGame(run);
  differences.clear();
  remainingCount = int(entries.size());
  isOver = false;

  if (!effect["bgImg"].empty()) showBackground(run, effectFile(effect["bgImg"]));
  // Books may give `pngName` with or without the ending ".png".
  const Path file = effectFile(effect["pngName"]), png = effectFile(effect["pngName"] + ".png");
  run.add(picture(fileExists(png) || !fileExists(file) ? png : file)).anchor(engine::left).at(0, centreY);
  const TextStyle style{.size = 30, .colour = look::ink};
  Text limit = run.add(text("No time limit", style));
  addPlate(limit.at(edge + limit.width() / 2, lineY));
  limit.toFront();
  status = run.add(text("", style)).y(lineY);
  statusPlate = addPlate(status);
  status.toFront();
  showStatus("Objects Remaining: " + std::to_string(remainingCount));
  solveButton = run.add(picture("Reader/assets/solve.png")).anchor(bottom).at(centreX, canvasHeight - 15);
  onTouchUp(ignoreAccidentalTaps(solveButton), showAll);
  onTouchUp(run.add(rectangle(1014, 512)).at(centreX, centreY).alpha(0).touchableWhenClear(),
            touchWrongPlace);
  for (auto& entry : entries) {
    const Point original{entry.number("origX", 0), entry.number("origY", 0)},
        changed{entry.number("diffX", 0), entry.number("diffY", 0)};
    addTouchArea(original, entry, differences.size());
    addTouchArea(changed, entry, differences.size());
    const double size = std::max({60.0, entry.number("w", 0), entry.number("h", 0)}) + 20;
    differences.push_back({original, changed, size, entry["isAlreadyFound"] != "false"});
  }
  marks = run.add(group());
}

void removeItems() { run.end(); }

}  // namespace app::activities::SpotTheDifferenceHandler
