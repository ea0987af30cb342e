// What the parts of the quiz train share.
#pragma once

#include "app/Quiz/sheet.h"

namespace app::Quiz::quiz_main {

enum class Halt { start, departure, question, slide, result };

struct Ride {  // a new one for each entry
  std::vector<Question> questions{};
  std::optional<int> minutes{};  // for all of them; none: as long as it takes
  int currentQuestion = 1;
  bool isReviewMode = false;  // once it has been submitted
  Halt halt = Halt::start;
  Voice fanfare{};

  Question& question() { return questions[currentQuestion - 1]; }
  int totalQuestions() const { return int(questions.size()); }
};
inline Ride ride;

// From the back to the front.
struct Layers {
  Group platform, train, carriages, question, controls;
};
inline Layers layers;

// ---- Where the quiz comes from (package.cpp) ----
void loadQuiz(std::function<void(const xmlNode& quizRoot)> found);
void leaveQuiz();
Path resolveQuizImagePath(const std::string& value);
std::string getXmlPath(const std::string& path, const std::string& separator);

// ---- The train (train.cpp) ----
void buildTrain();
// A button at the platform: the engine leaves, and then there is a carriage. What stands in the group goes
// with the touch.
Group offerTrip(const std::string& button, std::function<void()> then);
void slide(int direction, std::function<void()> then);  // 1: the next carriage comes from the right
void haltTrain();                                       // the engine is back, and no carriage is there
void stopTrain();

// ---- Questions (asking.cpp) ----
void buildBackButton();
void buildControls();
void refreshControls();  // by the stage
void startCountdown();
void stopCountdown();
void showQuestion();
void removeQuestion();

// ---- The result (result.cpp) ----
void submitQuiz();

}  // namespace app::Quiz::quiz_main
