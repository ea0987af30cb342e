// Lines of text, and blanks between them for the words that are missing.
#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

// Capitals don't matter; the classroom knows those from A to Z alone.
std::string inSmallLetters(const Question& question, std::string text) {
  if (question.isOnPage) return lowerCase(text);
  for (char& letter : text)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  return text;
}

bool isRight(const Question& question, std::size_t row) {
  const auto& typed = question.answer.texts;
  return row < typed.size() &&
         inSmallLetters(question, typed[row]) == inSmallLetters(question, question.options()[row]["correct"]);
}

const std::string nothingYet = " ";

}  // namespace

Score scoreBlanks(const Question& question) {
  Score score{.of = 0};
  for (std::size_t row = 0; row < question.options().size(); ++row) {
    if (question.options()[row].name != "blankbox") continue;
    ++score.of;
    score.right += isRight(question, row);
  }
  return score;
}

void drawBlanks(const Sheet& sheet) {
  const Question& question = *sheet.question;
  auto& rows = question.options();
  sheet.answer().texts.resize(rows.size(), nothingYet);
  const double x = !question.isOnPage && platform().name == "Win" ? 214 : 114;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const double y = 204 + 65 * double(i);
    if (rows[i].name == "ques")
      sheet.words(rows[i]["text"], {.size = 30, .width = 870}, 50).anchor(left).at(114, y);
    if (rows[i].name != "blankbox") continue;

    const std::string& typed = question.answer.texts[i];
    const Field blank = field({.width = 240, .height = 80, .size = 20, .bold = true});
    blank.anchor(left).at(x, y).into(sheet.ground);
    blank.text(typed == nothingYet ? "" : typed).readOnly(sheet.isReview && question.isOnPage);
    blank.onInput([=](Input input) {
      if (input == Input::began) return;
      sheet.answer().attempted = true;
      sheet.answer().texts[i] = blank.text();
    });
    if (!sheet.isReview) continue;
    sheet.sign(isRight(question, i), x + 260, y);
    if (!isRight(question, i))
      sheet.words(rows[i]["correct"], {.size = 30, .width = 680 - x}, 65).anchor(left).at(x + 300, y);
  }
}

}  // namespace app::Quiz
