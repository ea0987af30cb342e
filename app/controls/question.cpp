#include "app/controls/question.h"

#include <algorithm>

namespace app {
namespace {

constexpr double answers = 510;

void showLost(Overlay& question, const Lost& lost) {
  constexpr double y = answers - 68, height = 56, widest = 420, margin = 18, pictured = 46;
  TextStyle letters{.size = 28, .width = widest, .colour = look::ink, .bold = true};
  letters = fitting(lost.name, letters, height - 10);
  const double wide = std::min(widest, measure(lost.name, {.size = letters.size, .bold = true}).width);
  const double beside = lost.picture.empty() ? 0 : pictured + 10, whole = wide + beside;
  roundedRectangle(whole + 2 * margin, height, 14).at(centreX, y).stroke(listEdge, 2).into(question.group());
  if (beside > 0) {
    const Object shown = question.picture(lost.picture, centreX - whole / 2 + pictured / 2, y);
    shown.size(pictured, pictured);
  }
  question.text(lost.name, centreX - whole / 2 + beside, y, letters).anchor(left);
}

}  // namespace

void ask(Overlay& question, const Path& page, const Path& words, std::function<void()> yes,
         const Lost& lost) {
  question.open(page);
  if (!words.empty()) question.picture(words, centreX, 286);
  const bool isFinal = !lost.name.empty();
  if (isFinal) showLost(question, lost);
  const Path picture = isFinal ? "assets/yes_final.png" : "assets/yes.png";
  mustBeMeant(question.button(picture, centreX - 90, answers, [&question, yes = std::move(yes)] {
    question.remove();
    yes();
  }));
  question.button("assets/no.png", centreX + 90, answers, [&question] { question.remove(); });
  question.closeButton("assets/close.png");
}

}  // namespace app
