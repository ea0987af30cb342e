// The result of the quiz: marks, a grade and its stars. It is only displayed, neither stored nor sent.
#include <algorithm>

#include "app/Quiz/quiz_main/parts.h"
#include "app/look.h"

namespace app::Quiz::quiz_main {
namespace {

struct Grade {
  const char* name = "";
  double limit = 0;          // the result has to exceed this percentage
  bool isInclusive = false;  // true: a result of exactly `limit` percent is enough, too
  int stars = 0;
};
constexpr std::array grades{Grade{"A+", 90, true, 5}, Grade{"A", 80, false, 5},  Grade{"B+", 70, false, 4},
                            Grade{"B", 60, false, 4}, Grade{"C+", 50, false, 3}, Grade{"C", 40, false, 3},
                            Grade{"D", 33, true, 2},  Grade{"E+", 20, false, 1}, Grade{"E", 0, true, 0}};

struct Result {
  int notAttempted = 0, correct = 0, wrong = 0;
  double alloted = 0, obtained = 0;

  double percentage() const { return obtained / alloted * 100; }
  // Returns a grade without a name if no question of the quiz gives marks.
  Grade grade() const {
    auto reaches = [p = percentage()](const Grade& grade) {
      return grade.isInclusive ? p >= grade.limit : p > grade.limit;
    };
    auto found = std::ranges::find_if(grades, reaches);
    return found == grades.end() ? Grade{} : *found;
  }
};

Result countMarks() {
  Result result;
  for (auto& question : session.questions) {
    result.alloted += question.marksAlloted();
    if (!question.type()) continue;
    result.obtained += question.marksObtained();
    if (!question.answer.attempted)
      ++result.notAttempted;
    else if (question.score().isPerfect())
      ++result.correct;
    else
      ++result.wrong;
  }
  result.obtained = shownMarks(result.obtained, result.alloted);
  return result;
}

Group board, stars;

void showBoard(const Result& result) {
  board.remove();
  board = group();
  board.into(layers.platform);
  quizAsset("board_review").at(430, 330).into(board);
  auto write = [](auto number, double x, double y, double size, double rotation = 0) {
    text(number, {.size = size, .colour = look::ink}).at(x, y).rotation(rotation).into(board);
  };
  double y = 368;
  for (int count : {result.notAttempted, result.correct, result.wrong, session.totalQuestions()}) {
    write(std::to_string(count), 396, y, 24);
    y += 40;
  }
  write(formatNumber(result.obtained), 542, 402, 26, -9);
  write(formatNumber(result.alloted), 542, 446, 26, -9);
  write(result.grade().name, 430, 246, 36, -9);
  stars.toFront();
}

// Shows the earned stars in a row below the grade.
void showStars(int count) {
  stars.remove();
  stars = group();
  stars.into(layers.platform);
  for (int i = 0; i < count; ++i)
    quizAsset("star_gold").scale(0.66).at(430 + 50 * (i - (count - 1) / 2.), 310).into(stars);
}

// Many stars fly to the board and turn into the earned ones.
void mergeStars(int earned) {
  session.fanfare = play("Quiz/quiz_asset/star_merge.mp3");
  Group flying = group();
  flying.into(layers.controls);
  for (int i = 0; i < 40; ++i) {
    Object star = quizAsset("star_gold").scale(0.8).into(flying);
    star.at(random(-1100, int(canvasWidth) + 1100), random(-600, -10));
    const double x = centreX - random(60, 118), y = centreY - random(49, 61);
    move(star, {.x = x, .y = y, .xScale = 0.4, .yScale = 0.4, .alpha = 0.7}, 1500ms, {.then = [=] {
           flying.remove();
           showStars(earned);
         }});
  }
}

}  // namespace

void submitQuiz() {
  const bool isFirstTime = !session.isReviewMode;
  removeQuestion();  // also ends typing, so that the typed answer counts
  stopCountdown();
  resetTrain();
  session.isReviewMode = true;
  session.currentQuestion = 1;
  session.state = QuizState::result;
  refreshControls();

  const Result result = countMarks();
  showBoard(result);
  showStartButton("review_button", showQuestion);
  if (isFirstTime && result.percentage() > 20) mergeStars(result.grade().stars);
}

}  // namespace app::Quiz::quiz_main
