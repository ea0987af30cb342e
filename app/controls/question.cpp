#include "app/controls/question.h"

namespace app {

void ask(Overlay& question, const Path& page, const Path& words, std::function<void()> yes) {
  constexpr double answers = 510;
  question.open(page);
  if (!words.empty()) question.picture(words, centreX, 286);
  mustBeMeant(question.button("assets/yes.png", centreX - 90, answers, [&question, yes = std::move(yes)] {
    question.remove();
    yes();
  }));
  question.button("assets/no.png", centreX + 90, answers, [&question] { question.remove(); });
  question.closeButton("assets/close.png");
}

}  // namespace app
