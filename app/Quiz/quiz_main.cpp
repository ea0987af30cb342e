#include "app/Quiz/quiz_main.h"

#include <cmath>

#include "app/Quiz/quiz_main/parts.h"
#include "app/look.h"

namespace app::Quiz::quiz_main {
namespace {

Group screen;

// Returns the time limit of the quiz in minutes. There is no limit if the quiz's attribute `timeduration`
// isn't a whole number from 1 to 10,000.
std::optional<int> minutesOf(const xmlNode& quizRoot) {
  const double minutes = parseNumber(quizRoot["timeduration"]).value_or(0);
  if (minutes < 1 || minutes > 10'000 || minutes != std::floor(minutes)) return std::nullopt;
  return int(minutes);
}

void showStartBoard() {
  buildTrain();
  buildControls();
  const Object board = quizAsset("board_start").at(430, 330).into(layers.platform);
  const Group buttonGroup = showStartButton("start_button", [=] {
    board.remove();
    startCountdown();
    showQuestion();
  });
  auto write = [=](const std::string& words, double y, double size) {
    text(words, {.size = size, .colour = look::ink}).at(430, y).into(buttonGroup);
  };
  write("Total Questions: " + std::to_string(session.totalQuestions()), 330, 23);
  if (session.minutes) write("Total Time Alloted: " + std::to_string(*session.minutes) + " Minutes", 376, 24);
}

// Shows the logo, which shrinks to its normal size on a white screen, and then the start board.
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
  session = {};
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
    for (auto& element : quizRoot.child) session.questions.push_back({.element = element});
    session.minutes = minutesOf(quizRoot);
    showIntro();
  });
}

void exit() {
  removeQuestion();
  session.fanfare.stop();
  stopCountdown();
  stopTrain();
  screen.remove();
  stopPhysics();
  leaveQuiz();
}

}  // namespace app::Quiz::quiz_main
