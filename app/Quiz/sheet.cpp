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
  return shown.into(ground).swallowTouches();
}

Text Sheet::words(const std::string& text, TextStyle style, double height) const {
  style.colour = look::ink;
  Text shown = engine::text(text, fitting(text, style, height));
  shown.into(ground).swallowTouches();
  return shown;
}

// Its maker has measured where the answers lie, also on a slide that is larger than the screen. But a photo
// would show less than its half.
void Sheet::answersPicture(double x, double width) const {
  const Object shown = picture(question->answers()["image"], width, 380);
  if (std::max(shown.width(), shown.height()) > 2 * canvasWidth) within(shown, width, 360);
  shown.at(x, question->isOnPage ? 342 : 362).into(backdrop);
}

// On a page stands what its maker has drawn there.
void Sheet::friendBeside(double x, double letters) const {
  if (!question->isOnPage && endOfLines(*question, x, letters) < 690)
    quizAsset("friend").at(820, 452).into(backdrop);
}

Path quizAssetFile(const std::string& name, const std::string& ending) {
  return "Quiz/quiz_asset/" + name + ending;
}
Object quizAsset(const std::string& name, const std::string& ending) {
  return picture(quizAssetFile(name, ending));
}

void removeAll(const Group& group) {
  for (auto& part : group.children()) part.remove();
}

Object within(const Object& picture, double width, double height) {
  const double fit = std::min({1., width / picture.width(), height / picture.height()});
  return picture.size(picture.width() * fit, picture.height() * fit);
}

bool itemsOverlap(const Object& one, const Object& other, double across, double down) {
  const Box a = one.bounds(), b = other.bounds();
  return a.left + across <= b.right - across && b.left + across <= a.right - across &&
         a.top + down <= b.bottom - down && b.top + down <= a.bottom - down;
}

double endOfLines(const Question& question, double x, double letters) {
  double end = x;
  for (auto& line : question.options())
    end = std::max(end, x + measure(line["text"], {.size = letters}).width);
  return end;
}

double answersEnd(const Question& question) {
  constexpr double floorOfCarriage = 600, finish = 560, lightBulb = 625;
  if (!question.isOnPage) return floorOfCarriage;
  return question.isAnsweredAtOnce() ? lightBulb : finish;
}

double stepWithin(double room, double step, double count) {
  return count > 1 ? std::min(step, room / (count - 1)) : step;
}

std::pair<double, double> placeRows(const Question& question, double step, double boxSteps) {
  const auto& rows = question.options();
  const bool beginsWithBox = !rows.empty() && rows[0].name != "ques";
  constexpr double halfLine = 20;
  const double first = beginsWithBox ? answersTop : answersTop + halfLine,
               above = beginsWithBox ? boxSteps / 2 : 0;
  step = stepWithin(answersEnd(question) - first, step, above + double(rows.size()) + boxSteps / 2);
  return {first + above * step, step};
}

Object Sheet::band(Colour colour, double width, double height) const {
  auto pale = [](double channel) { return 1 - (1 - channel) * 0.24; };  // as on white
  return roundedRectangle(width, height, 18)
      .fill(Colour{pale(colour.r), pale(colour.g), pale(colour.b)})
      .stroke(colour, 3)
      .into(ground)
      .swallowTouches();
}

Object Sheet::sign(bool isRight, double x, double y) const {
  return asset(isRight ? "right" : "wrong").at(x, y).swallowTouches();
}

void Drawn::remove() {
  ground.remove();
  feedback.remove();
  sound.stop();
}

Drawn draw(Question& question, const Host& host, bool isReview, const Group& into) {
  const Sheet sheet{&question, &host, isReview, group(), group()};
  sheet.ground.into(into);
  sheet.backdrop.into(sheet.ground);
  host.heading(sheet);
  if (const Type* type = question.type()) type->draw(sheet);
  Drawn drawn{.ground = sheet.ground};
  if (isReview && question.answers().has("feedback")) drawn.feedback = offerFeedback(question);
  if (!isReview && question.asked().has("snd"))
    drawn.sound = play(openStream(host.sound(question.asked()["snd"])));
  return drawn;
}

}  // namespace app::Quiz
