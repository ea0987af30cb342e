// What the author of a question wants to say in the end: a light bulb, and the words that come out of it.
#include "app/Quiz/sheet.h"
#include "app/main.h"

namespace app::Quiz {
namespace {

struct Look {
  double buttonY, buttonScale;
  double height, alpha;  // of the panel
  double from, to;       // its middle, while it grows
  double wordsY, wordsSize;
};
constexpr Look onPage{654, 0.8, 202, 0.8, 551, 459, 454, 28}, inClass{645, 1, 102, 0.7, 632, 560, 560, 30};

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
  Group panel = group().into(offer);
  open.onRelease([=, words = inLines(question.answers()["feedback"])] {
    offer.toFront();  // a reward goes on bringing pictures
    open.hide();
    close.show();
    Object ground = rectangle(880, look.height).fill(black).alpha(look.alpha).into(panel).swallowTouches();
    ground.at(centreX, look.from).scale(0.05, 0.1);
    move(ground, {.y = look.to, .xScale = 1, .yScale = 1}, 190ms, {.then = [=] {
           const TextStyle style{.size = look.wordsSize, .width = 840};
           text(words, fitting(words, style, look.height - 10)).at(centreX, look.wordsY).into(panel);
         }});
  });
  close.onRelease([=] {
    open.show();
    close.hide();
    removeAll(panel);
  });
  return offer;
}

}  // namespace app::Quiz
