// The child traces a letter. Stars show the order of the strokes, and paint is only visible inside the
// letter.
#include <algorithm>
#include <cmath>

#include "app/activities/activities.h"
#include "app/activities/pen.h"

namespace app::activities::traceTestHandler {
namespace {

struct Star {
  Object picture;
  bool isPassed = false;  // touched when it was another star's turn
};

Run run;
FingerPen pen;
Group letter;
std::vector<Star> stars;
std::size_t reachedCount = 0;  // the number of stars reached in order

bool isNear(const Object& star, double x, double y) {
  return std::abs(star.x() - x) <= 20 && std::abs(star.y() - y) <= 20;
}

// Returns the opacity of a star that comes `steps` after the last one reached.
double alphaAhead(double steps) { return std::max(0.05, 0.4 - 0.05 * steps); }

void flyOff() {
  for (std::size_t i = 0; i < stars.size(); ++i)
    move(stars[i].picture, {.x = centreX, .y = -50, .alpha = 0}, 500ms, {.delay = 100ms * double(i + 1)});
}

void complete(bool isInOrder) {
  letter.onTouch({});
  rectangle(canvasWidth, canvasHeight).at(412, centreY).fill(yellow).into(letter);
  pen.wipe();
  run.play(sketchKit / (isInOrder ? "sounds/clapping.mp3" : "sounds/right.mp3"));
  if (isInOrder)
    run.after(1500ms, flyOff);
  else
    for (auto& star : stars) star.picture.hide();
  move(letter, {.maskXScale = 1.5, .maskYScale = 1.5}, 300ms,
       {.delay = 300ms,
        .then = [] { move(letter, {.maskXScale = 1, .maskYScale = 1}, 300ms, {.delay = 100ms}); }});
}

void checkStars(double x, double y) {
  if (stars.empty()) return;
  if (isNear(stars[reachedCount].picture, x, y)) {
    stars[reachedCount].picture.alpha(1);
    if (reachedCount > 0)
      for (std::size_t after = 1; reachedCount + after < stars.size(); ++after)
        stars[reachedCount + after].picture.alpha(alphaAhead(double(after)));
    if (++reachedCount == stars.size()) complete(true);
    return;
  }
  for (auto& star : stars) star.isPassed = star.isPassed || isNear(star.picture, x, y);
  if (std::ranges::all_of(stars, &Star::isPassed)) complete(false);
}

void addStars(const std::vector<Attributes>& points) {
  for (std::size_t i = 0; i < points.size(); ++i) {
    auto x = points[i].number("x"), y = points[i].number("y");
    if (!x || !y) continue;
    auto star =
        run.add(picture(sketchKit / (stars.size() % 2 ? "learn_trace/star2.png" : "learn_trace/star1.png")));
    stars.push_back({star.at(*x, *y).alpha(i == 0 ? 0.5 : alphaAhead(double(i + 1)))});
  }
  print("#starArr = " + std::to_string(stars.size()));
}

}  // namespace

void init(const Effect& effect) {
  removeItems();
  beginGame(run);
  playingOn(1).stop();
  for (auto line : {"startTraceTestEffect", "traceTestHandler:init"}) print(line);
  const std::string name = effect["pngName"], mask = effect["mask"];
  auto file = [](const std::string& name) { return name.empty() ? Path() : fileOf(name, "", "effects/"); };
  letter = addLetter(run, effect, file(name), file(mask));
  if (name.empty() || mask.empty()) return;

  print("traceTestHandler:loadLetter");
  pen.begin(run, 50, yellow);
  pen.strokes().into(letter);
  pen.canStartOutside = false;
  letter.onTouch([](const Touch& touch) {
    if (pen.follow(touch)) checkStars(touch.x, touch.y);
  });
  addStars(effect.list("traceArr"));
  Object wordPicture;
  if (!effect["pic"].empty()) wordPicture = addPicture(run, file(effect["pic"]));
  if (!effect["sound"].empty())
    run.after(1000ms, [=, word = loadSound(bookFile(effect["sound"]))] {
      run.playWithPriority(word);
      playOnPress(run, wordPicture, word);
    });
}

void removeItems() {
  run.end();
  stars.clear();
  reachedCount = 0;
}

}  // namespace app::activities::traceTestHandler
