// The questions one by one, and what stands around them: marks, the time that is left, the ways on and out.
#include "app/Log.h"
#include "app/Quiz/quiz_main/parts.h"

namespace app::Quiz::quiz_main {
namespace {

Object backBtn, submitBtn, resultBtn, face;
Object prevButton, nextButton, prevButton1, nextButton1;  // those with a 1 while carriages move
Object leftBoard, middleBoard, rightBoard;                // each shows while it has something to say
Text marksAlloted, marksObtained, statusLine, timeDisplay;
Drawn drawn;

// ---- The countdown ----

Timer durationTimer, alertTimeTimer;

void showTime(int seconds) {
  timeDisplay.text("Time Remaining : " + std::to_string(seconds / 60) + " Min " +
                   std::to_string(seconds % 60) + " Sec");
}

// ---- A question ----

constexpr double carriageTop = 100;  // within its rim

void drawHeading(const Sheet& sheet) {
  const Type* type = sheet.question->type();
  if (!type) return;
  Log::show(type->logLine);
  const std::string number = std::to_string(ride.currentQuestion) + ". ";
  const double room = 2 * (type->textY - carriageTop);
  sheet.words(number + sheet.question->asked()["text"], {.size = 30, .width = 800}, room)
      .at(472, type->textY);
}

const Host host{.heading = drawHeading,
                .picture = resolveQuizImagePath,
                .sound = [](const std::string& name) { return resources / name; }};

void showVerdict(const Question& question) {
  const auto [picture, words] = !question.answer.attempted ? std::pair("normal", "NOT ATTEMPTED")
                                : question.score().isAll() ? std::pair("happy", "CORRECT")
                                                           : std::pair("sad", "WRONG");
  face.picture(quizAssetFile(picture));
  statusLine.text("Status : "s + words);
  marksObtained.text("Marks Obtained : " +
                     numberText(shownMarks(question.marksObtained(), question.marksAlloted())));
}

void go(int direction) {
  const int next = ride.currentQuestion + direction;
  if (ride.halt != Halt::question || next < 1 || next > ride.totalQuestions()) return;
  removeQuestion();
  ride.currentQuestion = next;
  ride.halt = Halt::slide;
  refreshControls();
  slide(direction, showQuestion);
}

Object control(const std::string& name, double x, double y, std::function<void()> act) {
  return quizAsset(name).at(x, y).into(layers.controls).onRelease(std::move(act));
}

Text onBoard(Object& board, double x, double width = 1) {
  board = quizAsset("board").at(x, 32).scale(width, 1).into(layers.controls);
  return text("", {.size = 24}).at(x, 31).into(layers.controls);
}

}  // namespace

void buildBackButton() {
  backBtn = picture("assets/back.png").at(38, 36).into(layers.controls);
  mustBeMeantAtFirst(backBtn).onRelease([] {
    if (isTouchEnabled) goTo("topic_contents_layout");
  });
}

void buildControls() {
  quizAsset("train_bg_top").anchor(top).at(centreX, 0).into(layers.controls);
  marksAlloted = onBoard(leftBoard, 205);
  marksObtained = onBoard(middleBoard, 472);
  timeDisplay = onBoard(rightBoard, 812, 1.55);
  statusLine = text("", {.size = 24}).at(812, 31).into(layers.controls);
  face = quizAsset("normal").at(974, 98).into(layers.controls);

  prevButton1 = quizAsset("prev_button2").at(62, 640).into(layers.controls);
  nextButton1 = quizAsset("next_button2").at(962, 640).into(layers.controls);
  prevButton = control("prev_button1", 62, 640, [] { go(-1); });
  nextButton = control("next_button1", 962, 640, [] { go(1); });
  submitBtn = control("submit_button", centreX, 645, submitQuiz);
  resultBtn = control("result_button", 962, 640, submitQuiz);
  backBtn.toFront();
  refreshControls();
}

void refreshControls() {
  const bool asks = ride.halt == Halt::question, slides = ride.halt == Halt::slide;
  const bool reviews = asks && ride.isReviewMode;
  const bool isFirst = ride.currentQuestion == 1, isLast = ride.currentQuestion == ride.totalQuestions();
  marksAlloted.visible(asks);
  marksObtained.visible(reviews);
  statusLine.visible(reviews);
  face.visible(reviews);
  const bool hurries = ride.minutes && !ride.isReviewMode && (asks || slides);
  timeDisplay.visible(hurries);
  leftBoard.visible(asks);
  middleBoard.visible(reviews);
  rightBoard.visible(reviews || hurries);
  submitBtn.visible(asks && !reviews);
  prevButton.visible(asks && !isFirst);
  nextButton.visible(asks && !isLast);
  resultBtn.visible(reviews && isLast);
  prevButton1.visible(slides);
  nextButton1.visible(slides);
  backBtn.visible(!slides && (ride.halt != Halt::departure || ride.isReviewMode));
}

void startCountdown() {
  if (!ride.minutes) return;
  const int total = *ride.minutes * 60;
  showTime(total);
  durationTimer = every(1000ms, total, [=](int second) {
    const int left = total - second;
    showTime(left);
    if (left == 60)
      alertTimeTimer = every(1000ms, [](int time) {
        timeDisplay.colour(time % 2 == 1 ? Colour{1, 0.35, 0.3} : white);
      });
    if (left == 0) submitQuiz();
  });
}

void showQuestion() {
  Question& question = ride.question();
  ride.halt = Halt::question;
  drawn = draw(question, host, ride.isReviewMode, layers.question);
  marksAlloted.text("Marks Alloted : " + numberText(question.marksAlloted()));
  showVerdict(question);
  refreshControls();
  if (!question.type()) {
    face.hide();
    statusLine.hide();
  }
}

void removeQuestion() { drawn.remove(); }

void stopCountdown() {
  durationTimer.cancel();
  alertTimeTimer.cancel();
}

}  // namespace app::Quiz::quiz_main
