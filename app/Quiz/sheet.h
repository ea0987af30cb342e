// A question on the screen. It is drawn anew whenever it changes from answering to review, always from what
// its quiz tells and what the child has answered.
#pragma once

#include "app/Quiz/question.h"

namespace app::Quiz {

// What the two quizzes do in their own ways.
struct Host {
  std::function<void(const Sheet&)> heading;
  std::function<Path(const std::string&)> picture, sound;  // files by the names that a question gives
  std::function<void()> answered{};  // on a page, a touch on an option or a tile is the whole answer
};

// One of the quizzes' own pictures.
Path quizAssetFile(const std::string& name, const std::string& ending = ".png");
Object quizAsset(const std::string& name, const std::string& ending = ".png");

void removeAll(const Group& group);  // but not the group

// A photo is larger than its place.
Object within(const Object& picture, double width, double height);

// Whether two things still meet or touch when a rim has been cut off both.
bool itemsOverlap(const Object& one, const Object& other, double across = 20, double down = 20);

// Where the longest line of the answers ends that begins at x, in letters of this size.
double endOfLines(const Question& question, double x, double letters);

// Answers that stand below each other begin and end there: between the question's text and the buttons.
constexpr double answersTop = 184;
double answersEnd(const Question& question);
// From one to the next. Where they would leave their room, they stand closer together.
double stepWithin(double room, double step, double count);

// Where the middle of the first row stands, and how far it is from one to the next: rows are lines of text,
// and boxes between them that are `boxSteps` high.
std::pair<double, double> placeRows(const Question& question, double step, double boxSteps);

// What the types draw with. Cheap to copy, also into touch handlers.
struct Sheet {
  Question* question;
  const Host* host;
  bool isReview;
  Group ground;
  Group backdrop;  // behind the question's text

  Answer& answer() const { return question->answer; }

  // Pictures and words keep the touches on them: two quick ones on a cat would close the frame below.
  // Where a picture is missing, a blank card of this size can still be touched and moved.
  Object picture(const std::string& name, double width = 160, double height = 160) const;
  // Long texts get smaller letters, so that they stay below this height.
  Text words(const std::string& text, TextStyle style = {.size = 30}, double height = canvasHeight) const;

  void answersPicture(double x, double width) const;  // the answers lie upon it

  void friendBeside(double x, double letters) const;  // where lines from there on leave the right half free

  Object asset(const std::string& name) const { return quizAsset(name).into(ground); }
  Object band(Colour colour, double width, double height) const;  // behind answers in review
  Object sign(bool isRight, double x, double y) const;
};
inline constexpr Colour childsBlue{0.11, 0.42, 0.71}, rightGreen{0.16, 0.5, 0.23};

Group offerFeedback(const Question& question);  // a button for the words of its author

struct Drawn {
  Group ground, feedback;
  Voice sound;
  void remove();  // what is still being typed counts
};

Drawn draw(Question& question, const Host& host, bool isReview, const Group& into);

}  // namespace app::Quiz
