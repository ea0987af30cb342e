// A covered picture. Where the child rubs the cover away, the picture's colours appear.
#include <cmath>
#include <set>

#include "app/activities/activities.h"
#include "app/activities/parts.h"

namespace app::activities::magicPaint_lib {
namespace {

Run run;
Drawing cover;
std::set<std::pair<double, double>> rubbed;  // positions, so that none is rubbed twice
double lastX, lastY;
Object hand;  // a hint, if the child waits
Timer handTimer;

void rubAt(const Touch& touch) {
  lastX = touch.x;
  lastY = touch.y;
  if (std::abs(touch.x - centreX) > 385 || std::abs(touch.y - pictureY) > 220) return;
  if (!rubbed.emplace(touch.x, touch.y).second) return;
  const auto [x, y] = cover.fromCanvas(touch.x, touch.y);
  cover.add(picture(sketchKit / "brush.png").at(x, y).blend(Blend::erase));
}

void rub(const Touch& touch) {
  handTimer.cancel();
  hand.remove();
  if (touch.began() || (touch.moved() && std::hypot(touch.x - lastX, touch.y - lastY) > 10)) rubAt(touch);
}

void showHand() {
  hand = run.add(picture(sketchKit / "LearnWords/cursor.png")).at(centreX - 200, centreY + 150);
  move(hand, {.x = centreX + 200, .y = centreY - 100}, 1500ms, {.easing = backIn});
}

}  // namespace

void initialize(const Effect& effect) {
  const auto file = gamePicture(effect);
  if (!file) return;
  beginGame(run);
  rubbed.clear();
  run.add(rectangle(800, 480)).at(centreX, pictureY).onTouch(rub);
  showBackground(run, sketchKit / "bg.jpg");
  run.add(fittedPicture(*file));
  cover = run.add(drawing(canvasWidth, canvasHeight)).at(centreX, pictureY);
  // Positions in the cover are relative to its top left corner. So this is the middle of the cover.
  cover.add(filteredPicture(*file).at(centreX, centreY));
  handTimer = run.after(2000ms, showHand);
}

void removeItems() { run.end(); }

}  // namespace app::activities::magicPaint_lib
