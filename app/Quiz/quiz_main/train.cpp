// The train and its way: the engine leaves in a cloud of stars, and questions come on carriages.
#include "app/Quiz/quiz_main/parts.h"

namespace app::Quiz::quiz_main {
namespace {

constexpr double engineX = canvasWidth - 400, gone = -1418;  // the engine's left edge
constexpr double outOfView = 1222;

Object engine;
Group carriage;  // of the question that is asked
Timer puffs, blinking;

void puff(int number) {
  Object star = quizAsset("starImage" + std::to_string(random(1, 9))).into(layers.controls);
  star.at(canvasWidth - 130 - 16 * (number - 1), 140).scale(0.1);
  addBody(star, {.density = 100, .damping = 6, .group = -2});
  setSpeed(star, {.x = -150, .y = -500, .turn = double(random(150, 200))});
  move(star, {.xScale = 1, .yScale = 1, .alpha = 0}, 1500ms, {.then = [=] { star.remove(); }});
}

// Two pictures in turn.
void blink(const Object& one, const Object& other, Ms time) {
  one.hide();
  blinking.cancel();
  blinking = every(time, [=] {
    one.visible(!one.visible());
    other.visible(!one.visible());
  });
}

Group newCarriage() {
  Group made = group();
  made.into(layers.carriages);
  quizAsset("train").at(centreX, 362).into(made);
  quizAsset(ride.isReviewMode ? "character2" : "character1").at(760, 641).scale(0.8).into(made);
  return made;
}

void depart(std::function<void()> then) {
  ride.halt = Halt::departure;
  refreshControls();
  puffs = every(25ms, 81, puff);
  move(engine, {.x = gone}, 4000ms, {.then = std::move(then)});
}

}  // namespace

void buildTrain() { engine = quizAsset("train_engine").anchor(left).at(engineX, 436).into(layers.train); }

Group offerTrip(const std::string& button, std::function<void()> then) {
  Group offer = group();
  offer.into(layers.platform);
  auto show = [=](const std::string& name) { return quizAsset(name).at(430, 606).scale(1.3).into(offer); };
  const Group blinker = group();  // takes the touch: a picture may hide while the finger is down
  blinker.into(offer);
  const Object one = show(button + "1").into(blinker), other = show(button + "2").into(blinker);
  blink(one, other, 500ms);
  auto start = [=, offered = now()] {
    if (now() - offered < 400ms) return;  // this touch was meant for what stood here before
    blinking.cancel();
    removeAll(offer);
    show("flag");
    depart([=] {
      offer.remove();
      carriage = newCarriage();
      then();
    });
  };
  blinker.onRelease(start);
  return offer;
}

void slide(int direction, std::function<void()> then) {
  const Group leaving = std::exchange(carriage, newCarriage());
  carriage.x(direction * outOfView);
  move(carriage, {.x = 0}, 1000ms, {.then = std::move(then)});
  move(leaving, {.x = -direction * outOfView}, 1000ms, {.then = [=] {
         blinking.cancel();
         leaving.remove();
       }});
  if (direction < 0) return;
  auto hand = [&](const char* name) { return quizAsset(name).at(900, 300).into(leaving); };
  blink(hand("hand1"), hand("hand2"), 300ms);
}

void haltTrain() {
  blinking.cancel();
  removeAll(layers.carriages);
  engine.x(engineX);
}

void stopTrain() {
  puffs.cancel();
  blinking.cancel();
}

}  // namespace app::Quiz::quiz_main
