#include "app/Quiz/sheet.h"

#include "app/look.h"

#include <algorithm>

namespace app::Quiz {

Object Sheet::picture(const std::string& name, double width, double height) const {
  Object shown = engine::picture(host->picture(name));
  if (!shown.loaded()) {
    shown.remove();
    shown = roundedRectangle(width, height, 16).stroke(grey(0.6), 3);
  }
  return shown.into(root).swallowTouches();
}

Text Sheet::words(const std::string& text, TextStyle style, double height) const {
  style.colour = look::ink;
  Text shown = engine::text(text, shrinkToFit(text, style, height));
  shown.into(root).swallowTouches();
  return shown;
}

// The picture keeps its size, even if it is larger than the screen, because the author has measured the
// positions of the answers on it. Only a picture that would be mostly invisible, such as a photo, is shrunk.
void Sheet::drawAnswersPicture(double x, double width) const {
  const Object shown = picture(question->answers()["image"], width, 380);
  if (std::max(shown.width(), shown.height()) > 2 * canvasWidth) fitWithin(shown, width, 360);
  shown.at(x, question->isOnPage ? 342 : 362).into(backdrop);
}

// Draws an animal beside the answers if there is room. A question on a book's page has no animal, because the
// space beside the answers is for the author's own drawing.
void Sheet::drawCompanion(double x, double fontSize) const {
  if (!question->isOnPage && rightEdgeOfTexts(*question, x, fontSize) < 690)
    quizAsset("friend").at(820, 452).into(backdrop);
}

Path quizAssetFile(const std::string& name, const std::string& extension) {
  return "Quiz/quiz_asset/" + name + extension;
}
Object quizAsset(const std::string& name, const std::string& extension) {
  return picture(quizAssetFile(name, extension));
}

void removeAll(const Group& group) {
  for (auto& part : group.children()) part.remove();
}

Object fitWithin(const Object& picture, double width, double height) {
  const double fit = std::min({1., width / picture.width(), height / picture.height()});
  return picture.size(picture.width() * fit, picture.height() * fit);
}

bool itemsOverlap(const Object& one, const Object& other, double marginX, double marginY) {
  const Box a = one.bounds(), b = other.bounds();
  return a.left + marginX <= b.right - marginX && b.left + marginX <= a.right - marginX &&
         a.top + marginY <= b.bottom - marginY && b.top + marginY <= a.bottom - marginY;
}

double rightEdgeOfTexts(const Question& question, double x, double fontSize) {
  double end = x;
  for (auto& line : question.options())
    end = std::max(end, x + measure(line["text"], {.size = fontSize}).width);
  return end;
}

double answersBottom(const Question& question) {
  constexpr double floorOfCarriage = 600, finish = 560, lightBulb = 625;
  if (!question.isOnPage) return floorOfCarriage;
  return question.submitsOnTouch() ? lightBulb : finish;
}

double fittingStep(double room, double step, double count) {
  return count > 1 ? std::min(step, room / (count - 1)) : step;
}

RowLayout placeRows(const Question& question, double step, double boxSteps) {
  const auto& rows = question.options();
  const bool startsWithBox = !rows.empty() && rows[0].name != "ques";
  constexpr double halfLine = 20;
  const double first = startsWithBox ? answersTop : answersTop + halfLine,
               above = startsWithBox ? boxSteps / 2 : 0;
  step = fittingStep(answersBottom(question) - first, step, above + double(rows.size()) + boxSteps / 2);
  return {first + above * step, step};
}

Object Sheet::band(Colour colour, double width, double height) const {
  auto pale = [](double channel) { return 1 - (1 - channel) * 0.24; };  // as with an alpha of 0.24 on white
  return roundedRectangle(width, height, 18)
      .fill(Colour{pale(colour.r), pale(colour.g), pale(colour.b)})
      .stroke(colour, 3)
      .into(root)
      .swallowTouches();
}

Object Sheet::sign(bool isRight, double x, double y) const {
  return asset(isRight ? "right" : "wrong").at(x, y).swallowTouches();
}

void Drawn::remove() {
  root.remove();
  feedback.remove();
  sound.stop();
}

Drawn draw(Question& question, const Host& host, bool isReview, const Group& into) {
  const Sheet sheet{&question, &host, isReview, group(), group()};
  sheet.root.into(into);
  sheet.backdrop.into(sheet.root);
  host.heading(sheet);
  if (const Type* type = question.type()) type->draw(sheet);
  Drawn drawn{.root = sheet.root};
  if (isReview && question.answers().has("feedback")) drawn.feedback = showFeedbackButton(question);
  if (!isReview && question.prompt().has("snd"))
    drawn.sound = play(openStream(host.sound(question.prompt()["snd"])));
  return drawn;
}

}  // namespace app::Quiz
