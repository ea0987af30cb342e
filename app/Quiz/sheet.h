// Draws a question of a quiz. After the child has answered, a review shows what was right and wrong. For the
// review, the first drawing is removed, and the question is drawn again with the child's answer.
#pragma once

#include "app/Quiz/question.h"

namespace app::Quiz {

// The differences between the two quizzes: the page's quiz is on a page of a book, the classroom's quiz is a
// screen of its own.
struct Host {
  std::function<void(const Sheet&)> heading;               // draws the question's text
  std::function<Path(const std::string&)> picture, sound;  // find a file by its name in the question
  std::function<void()> answered{};  // for the page's quiz: called when a touch submits the answer
};

// A picture from the app's quiz assets.
Path quizAssetFile(const std::string& name, const std::string& extension = ".png");
Object quizAsset(const std::string& name, const std::string& extension = ".png");

void removeAll(const Group& group);  // removes the group's children

// Shrinks a picture, such as a photo, to fit into this size.
Object fitWithin(const Object& picture, double width, double height);

// Returns whether two objects overlap or touch after a margin has been cut off both.
bool itemsOverlap(const Object& one, const Object& other, double marginX = 20, double marginY = 20);

// Returns the right end of the longest answer if the answers start at x and have this font size.
double rightEdgeOfTexts(const Question& question, double x, double fontSize);

// The top and the bottom of a column of answers, between the question's text and the buttons.
constexpr double answersTop = 184;
double answersBottom(const Question& question);
// Returns the distance between `count` items: `step`, or less if they wouldn't fit into `room`.
double fittingStep(double room, double step, double count);

struct RowLayout {
  double firstY;  // the centre of the first row
  double step;    // the distance between rows
};
// Arranges the rows of the answers. Each row is a line of text or a box. `step` is the wanted distance
// between rows; the result has a shorter distance if there isn't enough space. `boxSteps` is the height of a
// box, relative to the distance between rows.
RowLayout placeRows(const Question& question, double step, double boxSteps);

// The drawing functions for all types of questions. Cheap to copy, for example into touch handlers.
struct Sheet {
  Question* question;
  const Host* host;
  bool isReview;
  Group root;      // contains all of the drawing
  Group backdrop;  // behind the question's text

  Answer& answer() const { return question->answer; }

  // Pictures and texts swallow touches. Otherwise a double tap on them would reach the book's page below, and
  // close the page's open frame. A missing picture is replaced by a blank card of this size, which can still
  // be touched and moved.
  Object picture(const std::string& name, double width = 160, double height = 160) const;
  // Draws a text, with a smaller font if it would exceed this height.
  Text words(const std::string& text, TextStyle style = {.size = 30}, double height = canvasHeight) const;

  void drawAnswersPicture(double x, double width) const;  // the picture behind the answers

  // Adds an animal on the right if the answers, which start at x, leave enough space. Does nothing in the
  // page's quiz.
  void drawCompanion(double x, double fontSize) const;

  Object asset(const std::string& name) const { return quizAsset(name).into(root); }
  Object band(Colour colour, double width, double height) const;  // a coloured area behind answers, in review
  Object sign(bool isRight, double x, double y) const;
};
inline constexpr Colour childsBlue{0.11, 0.42, 0.71}, rightGreen{0.16, 0.5, 0.23};

Group showFeedbackButton(const Question& question);  // a button that opens the author's feedback

struct Drawn {
  Group root, feedback;
  Voice sound;
  void remove();  // also ends typing, so that the text is part of the answer
};

Drawn draw(Question& question, const Host& host, bool isReview, const Group& into);

}  // namespace app::Quiz
