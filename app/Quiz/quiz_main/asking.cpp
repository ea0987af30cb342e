// Shows one question after the other, with the marks, the remaining time and the navigation buttons. The quiz
// looks like a train: each question has its own carriage.
#include "app/Log.h"
#include "app/Quiz/quiz_main/parts.h"

namespace app::Quiz::quiz_main {
namespace {

Object backBtn, submitBtn, resultBtn, face;
Object prevButton, nextButton, prevButton1, nextButton1;  // the last two are shown while carriages move
Object leftBoard, middleBoard, rightBoard;                // behind the texts, and shown with them
Text marksAlloted, marksObtained, statusLine, timeDisplay;
Drawn drawn;

// ---- The countdown ----

Timer durationTimer, alertTimeTimer;

void showTime(int seconds) {
  timeDisplay.text("Time Remaining : " + std::to_string(seconds / 60) + " Min " +
                   std::to_string(seconds % 60) + " Sec");
}

// ---- A question ----

constexpr double carriageTop = 100;  // upper edge of the area inside the carriage's frame

void drawHeading(const Sheet& sheet) {
  const Type* type = sheet.question->type();
  if (!type) return;
  Log::show(type->logLine);
  const std::string number = std::to_string(session.currentQuestion) + ". ";
  const double room = 2 * (type->textY - carriageTop);
  sheet.words(number + sheet.question->prompt()["text"], {.size = 30, .width = 800}, room)
      .at(472, type->textY);
}

const Host host{.heading = drawHeading,
                .picture = resolveQuizImagePath,
                .sound = [](const std::string& name) { return resources / name; }};

void showVerdict(const Question& question) {
  const auto [picture, words] = !question.answer.attempted     ? std::pair("normal", "NOT ATTEMPTED")
                                : question.score().isPerfect() ? std::pair("happy", "CORRECT")
                                                               : std::pair("sad", "WRONG");
  face.picture(quizAssetFile(picture));
  statusLine.text("Status : "s + words);
  marksObtained.text("Marks Obtained : " +
                     formatNumber(shownMarks(question.marksObtained(), question.marksAlloted())));
}

void changeQuestion(int direction) {
  const int next = session.currentQuestion + direction;
  if (session.state != QuizState::question || next < 1 || next > session.totalQuestions()) return;
  removeQuestion();
  session.currentQuestion = next;
  session.state = QuizState::slide;
  refreshControls();
  slide(direction, showQuestion);
}

Object control(const std::string& name, double x, double y, std::function<void()> act) {
  return quizAsset(name).at(x, y).into(layers.controls).onRelease(std::move(act));
}

Text addBoard(Object& board, double x, double width = 1) {
  board = quizAsset("board").at(x, 32).scale(width, 1).into(layers.controls);
  return text("", {.size = 24}).at(x, 31).into(layers.controls);
}

}  // namespace

void buildBackButton() {
  backBtn = picture("assets/back.png").at(38, 36).into(layers.controls);
  ignoreAccidentalTapsAtFirst(backBtn).onRelease([] {
    if (isTouchEnabled) goTo("topic_contents_layout");
  });
}

void buildControls() {
  quizAsset("train_bg_top").anchor(top).at(centreX, 0).into(layers.controls);
  marksAlloted = addBoard(leftBoard, 205);
  marksObtained = addBoard(middleBoard, 472);
  timeDisplay = addBoard(rightBoard, 812, 1.55);
  statusLine = text("", {.size = 24}).at(812, 31).into(layers.controls);
  face = quizAsset("normal").at(974, 98).into(layers.controls);

  prevButton1 = quizAsset("prev_button2").at(62, 640).into(layers.controls);
  nextButton1 = quizAsset("next_button2").at(962, 640).into(layers.controls);
  prevButton = control("prev_button1", 62, 640, [] { changeQuestion(-1); });
  nextButton = control("next_button1", 962, 640, [] { changeQuestion(1); });
  submitBtn = control("submit_button", centreX, 645, submitQuiz);
  ignoreAccidentalTaps(submitBtn);  // it appears where the start button was
  resultBtn = control("result_button", 962, 640, submitQuiz);
  backBtn.toFront();
  refreshControls();
}

void refreshControls() {
  const bool isAsking = session.state == QuizState::question, isSliding = session.state == QuizState::slide;
  const bool isReviewing = isAsking && session.isReviewMode;
  const bool isFirst = session.currentQuestion == 1,
             isLast = session.currentQuestion == session.totalQuestions();
  marksAlloted.visible(isAsking);
  marksObtained.visible(isReviewing);
  statusLine.visible(isReviewing);
  face.visible(isReviewing);
  const bool hasCountdown = session.minutes && !session.isReviewMode && (isAsking || isSliding);
  timeDisplay.visible(hasCountdown);
  leftBoard.visible(isAsking);
  middleBoard.visible(isReviewing);
  rightBoard.visible(isReviewing || hasCountdown);
  submitBtn.visible(isAsking && !isReviewing);
  prevButton.visible(isAsking && !isFirst);
  nextButton.visible(isAsking && !isLast);
  resultBtn.visible(isReviewing && isLast);
  prevButton1.visible(isSliding);
  nextButton1.visible(isSliding);
  backBtn.visible(!isSliding && (session.state != QuizState::departure || session.isReviewMode));
}

void startCountdown() {
  if (!session.minutes) return;
  const int total = *session.minutes * 60;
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
  Question& question = session.question();
  session.state = QuizState::question;
  drawn = draw(question, host, session.isReviewMode, layers.question);
  marksAlloted.text("Marks Alloted : " + formatNumber(question.marksAlloted()));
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
