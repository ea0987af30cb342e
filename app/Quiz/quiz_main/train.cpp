// The train: the engine leaves in a cloud of stars, and each question has a carriage.
#include "app/Quiz/quiz_main/parts.h"

namespace app::Quiz::quiz_main {
namespace {

constexpr double engineX = canvasWidth - 400, hiddenX = -1418;  // positions of the engine's left edge
constexpr double outOfView = 1222;

Object engine;
Group carriage;  // of the current question
Timer puffs, blinking;

void puff(int number) {
  Object star = quizAsset("starImage" + std::to_string(random(1, 9))).into(layers.controls);
  star.at(canvasWidth - 130 - 16 * (number - 1), 140).scale(0.1);
  addBody(star, {.density = 100, .damping = 6, .group = -2});
  setSpeed(star, {.x = -150, .y = -500, .turn = double(random(150, 200))});
  move(star, {.xScale = 1, .yScale = 1, .alpha = 0}, 1500ms, {.then = [=] { star.remove(); }});
}

// Shows two pictures alternately.
void blink(const Object& one, const Object& other, Ms time) {
  one.hide();
  blinking.cancel();
  blinking = every(time, [=] {
    one.visible(!one.visible());
    other.visible(!one.visible());
  });
}

Group newCarriage() {
  Group added = group();
  added.into(layers.carriages);
  quizAsset("train").at(centreX, 362).into(added);
  quizAsset(session.isReviewMode ? "character2" : "character1").at(760, 641).scale(0.8).into(added);
  return added;
}

void depart(std::function<void()> then) {
  session.state = QuizState::departure;
  refreshControls();
  puffs = every(25ms, 81, puff);
  move(engine, {.x = hiddenX}, 4000ms, {.then = std::move(then)});
}

}  // namespace

void buildTrain() { engine = quizAsset("train_engine").anchor(left).at(engineX, 436).into(layers.train); }

Group showStartButton(const std::string& button, std::function<void()> then) {
  Group buttonGroup = group();
  buttonGroup.into(layers.platform);
  auto show = [=](const std::string& name) {
    return quizAsset(name).at(430, 606).scale(1.3).into(buttonGroup);
  };
  // The button's two pictures are shown alternately, and a hidden picture can't be touched. So their group
  // handles the touch.
  const Group blinker = group();
  blinker.into(buttonGroup);
  const Object one = show(button + "1").into(blinker), other = show(button + "2").into(blinker);
  blink(one, other, 500ms);
  auto start = [=, shownAt = now()] {
    if (now() - shownAt < 400ms) return;  // the touch was meant for the object that was here before
    blinking.cancel();
    removeAll(buttonGroup);
    show("flag");
    depart([=] {
      buttonGroup.remove();
      carriage = newCarriage();
      then();
    });
  };
  blinker.onRelease(start);
  return buttonGroup;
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

void resetTrain() {
  blinking.cancel();
  removeAll(layers.carriages);
  engine.x(engineX);
}

void stopTrain() {
  puffs.cancel();
  blinking.cancel();
}

}  // namespace app::Quiz::quiz_main
