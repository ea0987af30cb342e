// Shared by the source files of the classroom's quiz.
#pragma once

#include "app/Quiz/sheet.h"

namespace app::Quiz::quiz_main {

enum class QuizState { start, departure, question, slide, result };

// The state of the quiz. It is reset whenever the quiz is opened.
struct QuizSession {
  std::vector<Question> questions{};
  std::optional<int> minutes{};  // the time limit of the whole quiz, if any
  int currentQuestion = 1;
  bool isReviewMode = false;  // after the quiz has been submitted
  QuizState state = QuizState::start;
  Voice fanfare{};

  Question& question() { return questions[currentQuestion - 1]; }
  int totalQuestions() const { return int(questions.size()); }
};
inline QuizSession session;

// The groups of the screen, from the back to the front.
struct Layers {
  Group platform, train, carriages, question, controls;
};
inline Layers layers;

// ---- Loading the quiz (package.cpp) ----
void loadQuiz(std::function<void(const xmlNode& quizRoot)> found);
void leaveQuiz();
Path resolveQuizImagePath(const std::string& value);
// Returns the folder of a path, such as "a/b/" for "a/b/quiz.xml".
std::string getXmlPath(const std::string& path, const std::string& separator);

// ---- The train (train.cpp) ----
void buildTrain();
// Shows a blinking button. When it is touched, the engine leaves, a carriage appears, and `then` is called.
// All that has been added to the returned group is removed on the touch.
Group showStartButton(const std::string& button, std::function<void()> then);
// Moves the next carriage into view: from the right if `direction` is 1, from the left if it is -1.
void slide(int direction, std::function<void()> then);
void resetTrain();  // puts the engine back and removes the carriages
void stopTrain();

// ---- Questions (asking.cpp) ----
void buildBackButton();
void buildControls();
void refreshControls();  // shows the controls that fit `QuizSession::state`
void startCountdown();
void stopCountdown();
void showQuestion();
void removeQuestion();

// ---- The result (result.cpp) ----
void submitQuiz();

}  // namespace app::Quiz::quiz_main
