// The author's feedback on a question: a light bulb opens a panel with the text.
#include "app/Quiz/sheet.h"
#include "app/look.h"
#include "app/main.h"

namespace app::Quiz {
namespace {

struct Look {
  double buttonY, buttonScale;
  // The feedback's text is above the button. These are its lower edge, and the largest height and font size
  // that it can have.
  double wordsBottom, wordsHeight, wordsSize;
};
constexpr Look onPage{654, 0.8, 626, 140, 28}, inClass{645, 1, 611, 75, 30};

std::string withLineBreaks(const std::string& feedback) {
  std::string lines;
  for (auto& line : split(feedback, "/n")) lines += (lines.empty() ? "" : "\r\n") + line;
  return lines;
}

}  // namespace

Group showFeedbackButton(const Question& question) {
  const Look look = question.isOnPage ? onPage : inClass;
  Group feedback = group();
  auto button = [&](const std::string& name) {
    return quizAsset(name).at(centreX, look.buttonY).scale(look.buttonScale).into(feedback);
  };
  Object open = button("info1"), close = button("info2").hide();
  Group panel = group().into(feedback).toBack();
  open.onRelease([=, words = withLineBreaks(question.answers()["feedback"])] {
    feedback.toFront();  // a reward may have added pictures above it
    open.hide();
    close.show();
    // The panel reaches from the lower edge of the screen to just above the text.
    const TextStyle style{.size = look.wordsSize, .width = 740, .colour = look::ink, .align = Align::centre};
    const Text message = text(words, shrinkToFit(words, style, look.wordsHeight));
    constexpr double margin = 10, corner = 24;  // the lower corners are off the screen
    const double height = canvasHeight - look.wordsBottom + message.height() + margin;
    Object background = roundedRectangle(780, height + corner, corner).fill(look::paper).alpha(0.96);
    background.stroke(look::blue, 4).into(panel).swallowTouches();
    background.anchor(bottom).at(centreX, canvasHeight + corner).scale(0.05, 0.1);
    message.anchor(bottom).at(centreX, look.wordsBottom).into(panel).hide();
    move(background, {.xScale = 1, .yScale = 1}, 190ms, {.then = [=] { message.show(); }});
  });
  close.onRelease([=] {
    open.show();
    close.hide();
    removeAll(panel);
  });
  return feedback;
}

}  // namespace app::Quiz
