// What the author of a question wants to say in the end: a light bulb, and the words that come out of it.
#include "app/Quiz/sheet.h"
#include "app/look.h"
#include "app/main.h"

namespace app::Quiz {
namespace {

struct Look {
  double buttonY, buttonScale;
  double wordsBottom, wordsHeight, wordsSize;  // above the button
};
constexpr Look onPage{654, 0.8, 626, 140, 28}, inClass{645, 1, 611, 75, 30};

std::string inLines(const std::string& feedback) {
  std::string lines;
  for (auto& line : split(feedback, "/n")) lines += (lines.empty() ? "" : "\r\n") + line;
  return lines;
}

}  // namespace

Group offerFeedback(const Question& question) {
  const Look look = question.isOnPage ? onPage : inClass;
  Group offer = group();
  auto button = [&](const std::string& name) {
    return quizAsset(name).at(centreX, look.buttonY).scale(look.buttonScale).into(offer);
  };
  Object open = button("info1"), close = button("info2").hide();
  Group panel = group().into(offer).toBack();
  open.onRelease([=, words = inLines(question.answers()["feedback"])] {
    offer.toFront();  // a reward goes on bringing pictures
    open.hide();
    close.show();
    // It stands on the screen's lower edge, and covers no more than its words need.
    const TextStyle style{.size = look.wordsSize, .width = 740, .colour = look::ink, .align = Align::centre};
    const Text said = text(words, fitting(words, style, look.wordsHeight));
    constexpr double margin = 10, corner = 24;  // the corners below lie outside
    const double height = canvasHeight - look.wordsBottom + said.height() + margin;
    Object ground = roundedRectangle(780, height + corner, corner).fill(look::paper).alpha(0.96);
    ground.stroke(look::blue, 4).into(panel).swallowTouches();
    ground.anchor(bottom).at(centreX, canvasHeight + corner).scale(0.05, 0.1);
    said.anchor(bottom).at(centreX, look.wordsBottom).into(panel).hide();
    move(ground, {.xScale = 1, .yScale = 1}, 190ms, {.then = [=] { said.show(); }});
  });
  close.onRelease([=] {
    open.show();
    close.hide();
    removeAll(panel);
  });
  return offer;
}

}  // namespace app::Quiz
