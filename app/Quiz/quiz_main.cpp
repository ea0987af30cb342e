#include "app/Quiz/quiz_main.h"

#include <cmath>

#include "app/Quiz/quiz_main/parts.h"
#include "app/look.h"

namespace app::Quiz::quiz_main {
namespace {

Group screen;

// Of the whole quiz. Anything but a whole number leaves as much time as a child needs.
std::optional<int> minutesOf(const xmlNode& quizRoot) {
  const double minutes = textNumber(quizRoot["timeduration"]).value_or(0);
  if (minutes < 1 || minutes > 10'000 || minutes != std::floor(minutes)) return std::nullopt;
  return int(minutes);
}

void showStartBoard() {
  buildTrain();
  buildControls();
  const Object board = quizAsset("board_start").at(430, 330).into(layers.platform);
  const Group offer = offerTrip("start_button", [=] {
    board.remove();
    startCountdown();
    showQuestion();
  });
  auto write = [=](const std::string& words, double y, double size) {
    text(words, {.size = size, .colour = look::ink}).at(430, y).into(offer);
  };
  write("Total Questions: " + std::to_string(ride.totalQuestions()), 330, 23);
  if (ride.minutes) write("Total Time Alloted: " + std::to_string(*ride.minutes) + " Minutes", 376, 24);
}

// The logo comes out of the white.
void showIntro() {
  Group intro = group();
  intro.into(layers.platform);
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).into(intro);
  Object logo = quizAsset("logo").at(centreX, centreY).scale(4).into(intro);
  move(logo, {.xScale = 1, .yScale = 1}, 700ms, {.then = [=] {
         intro.remove();
         showStartBoard();
       }});
}

}  // namespace

void create() {
  ride = {};
  screen = group();
  for (Group* layer :
       {&layers.platform, &layers.train, &layers.carriages, &layers.question, &layers.controls})
    (*layer = group()).into(screen);
  startPhysics(50, 0);
  quizAsset("train_bg", ".jpg").at(centreX, centreY).into(layers.platform);
  buildBackButton();
  Object loading = text("Loading....", {.size = 30, .colour = look::ink}).at(centreX, 60).into(screen);
  loadQuiz([=](const xmlNode& quizRoot) {
    loading.remove();
    for (auto& element : quizRoot.child) ride.questions.push_back({.element = element});
    ride.minutes = minutesOf(quizRoot);
    showIntro();
  });
}

void exit() {
  removeQuestion();
  ride.fanfare.stop();
  stopCountdown();
  stopTrain();
  screen.remove();
  stopPhysics();
  leaveQuiz();
}

}  // namespace app::Quiz::quiz_main
