// Questions for toddlers: pictures without right or wrong answers. The picture of the question itself, and
// those of its first two options, can start an effect when touched.
#include "app/Reader/quizHandler/parts.h"

namespace app::Reader::quizHandler {

using Quiz::numberIn;

void drawToddlerQuiz(const Quiz::Sheet& sheet) {
  const xmlNode& question = sheet.question->element;
  if (question.has("bg")) {
    Object background = picture(sheet.host->picture(question["bg"])).into(sheet.root);
    background.at(numberIn(question, "x", centreX), numberIn(question, "y", centreY))
        .alpha(numberIn(question, "alpha", 1));
  }
  drawText(sheet, topLeft);

  Group pictures = group();
  pictures.into(sheet.root);
  auto show = [&](const xmlNode& element, std::optional<Outcome> outcome) {
    if (!element.has("image")) return;
    const Object shown = sheet.picture(element["image"]).into(pictures).touchableWhenClear();
    shown.at(numberIn(element, "x"), numberIn(element, "y"));
    shown.scale(numberIn(element, "xScale", 1), numberIn(element, "yScale", 1));
    shown.onPress([=] {
      stopTouchedReward();
      for (auto& picture : pictures.children()) picture.alpha(1);
    });
    if (!outcome) return;
    shown.onRelease(
        [=] {
          const xmlNode& question = sheet.question->element;
          if (Quiz::childOf(question, int(*outcome))["hide"] == "true") shown.alpha(0);
          rewardTouch(question, *outcome);
        },
        anywhere);
  };
  show(sheet.question->prompt(), Outcome::Middle);
  for (int number = 1; auto& option : sheet.question->options()) {
    show(option, number == 1   ? std::optional(Outcome::Right)
                 : number == 2 ? std::optional(Outcome::Wrong)
                               : std::nullopt);
    ++number;
  }
}

}  // namespace app::Reader::quizHandler
