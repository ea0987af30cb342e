// The language picker: the chosen language with its number of books, and a list that opens in its place.
#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/Reader/show_scene/parts.h"
#include "app/controls/choice.h"

namespace app::Reader {
namespace {

constexpr Colour ink{0.1, 0.3, 0.75};

std::string lineOf(const BooksLanguage& language) {
  return language.displaystr + " - " + numberText(language.total);
}

std::string chosenLine(const LanguagePickerLook& look) {
  if (languageChoice == "All" && !look.invitation.empty()) return look.invitation;
  auto chosen = std::ranges::find(BooksLanguageArray, languageChoice, &BooksLanguage::code);
  return lineOf(chosen == BooksLanguageArray.end() ? BooksLanguageArray.front() : *chosen);
}

}  // namespace

Group languagePicker(const LanguagePickerLook& look, std::function<void()> chosen) {
  std::vector<std::string> lines;
  for (auto& language : BooksLanguageArray) lines.push_back(lineOf(language));
  constexpr double x = 410, top = 9;  // between the first category and the third
  return choice({.x = x,
                 .y = top + look.height / 2,
                 .width = look.width,
                 .height = look.height,
                 .box = grey(1, look.hasBox ? 1 : 0.7),
                 .corner = look.hasBox ? 14 : look.height / 2,
                 .listHeight = look.listHeight,
                 .bar = look.hasBar,
                 .letters = {.size = 24, .colour = ink, .bold = look.isBold, .align = Align::centre}},
                chosenLine(look), lines, [chosen](int row) {
                  languageChoice = BooksLanguageArray[row].code;
                  chosen();
                });
}

}  // namespace app::Reader
