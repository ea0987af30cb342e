// Lines of text, and blanks between them where the child types the missing words.
#include <algorithm>

#include "app/Quiz/types/types.h"
#include "engine/text/characters.h"

namespace app::Quiz {
namespace {

std::string lowerLatin(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  return lower;
}

// Makes typed and printed words comparable. Some keyboards produce a letter and its accent as two characters,
// and most lack the typographic apostrophe.
std::string normalized(const std::string& typed) {
  const std::string printed = "’";
  std::string word = composed(typed);
  for (std::size_t at; (at = word.find(printed)) != word.npos;) word.replace(at, printed.size(), "'");
  return word;
}

// What differs between a question on a book's page and one in the classroom's quiz.
struct Rules {
  std::string (*toLower)(std::string_view);  // the comparison ignores case
  double xOnWindows;                         // the left edge of the blanks in the desktop build
  bool isReadOnlyInReview;
};
constexpr Rules onPage{lowerCase, 114, true}, inClass{lowerLatin, 214, false};
const Rules& rulesOf(const Question& question) { return question.isOnPage ? onPage : inClass; }

bool isRight(const Question& question, std::size_t row) {
  const auto& typed = question.answer.texts;
  auto same = [&](const std::string& word) { return rulesOf(question).toLower(normalized(word)); };
  return row < typed.size() && same(typed[row]) == same(question.options()[row]["correct"]);
}

const std::string emptyText = " ";

}  // namespace

Score scoreBlanks(const Question& question) {
  Score score{.maximum = 0};
  for (std::size_t row = 0; row < question.options().size(); ++row) {
    if (question.options()[row].name != "blankbox") continue;
    ++score.maximum;
    score.right += isRight(question, row);
  }
  return score;
}

void drawBlanks(const Sheet& sheet) {
  const Question& question = *sheet.question;
  auto& rows = question.options();
  sheet.answer().texts.resize(rows.size(), emptyText);
  const Rules& rules = rulesOf(question);
  const double x = platform().name == "Win" ? rules.xOnWindows : 114;
  // If there are only a few rows, the distance between them is up to 1.4 times the usual one.
  constexpr double usualStep = 65, maxScale = 1.4;
  const auto [firstY, step] = placeRows(question, usualStep * maxScale, 1);
  const double fontSize = 30 * std::clamp(step / usualStep, 1., 1.25);
  // The companion is an animal beside the blanks. In a review, this space is needed for the right words.
  if (!sheet.isReview) sheet.drawCompanion(114, fontSize);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const double y = firstY + step * double(i);
    if (rows[i].name == "ques")
      sheet.words(rows[i]["text"], {.size = fontSize, .width = 870}, step - 15).anchor(left).at(114, y);
    if (rows[i].name != "blankbox") continue;

    const std::string& typed = question.answer.texts[i];
    const Field blank = field({.width = 240,
                               .height = std::min(80., 0.9 * step),
                               .size = 20,
                               .bold = true,
                               .keyboard = Keyboard::exact});
    blank.anchor(left).at(x, y).into(sheet.root);
    blank.text(typed == emptyText ? "" : typed).readOnly(sheet.isReview && rules.isReadOnlyInReview);
    blank.onInput([=](Input input) {
      if (input == Input::began) return;
      // Closes an on-screen keyboard, which covers the buttons.
      if (input == Input::submitted) return endTyping();
      sheet.answer().attempted = true;
      sheet.answer().texts[i] = blank.text();
    });
    if (!sheet.isReview) continue;
    sheet.sign(isRight(question, i), x + 260, y);
    if (!isRight(question, i))
      sheet.words(rows[i]["correct"], {.size = 30, .width = 680 - x}, step).anchor(left).at(x + 300, y);
  }
}

}  // namespace app::Quiz
