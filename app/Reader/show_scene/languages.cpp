// The language picker: shows the chosen language with its number of books, and opens a list of all languages.
#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/Reader/show_scene/parts.h"
#include "app/controls/drop_down.h"

namespace app::Reader {
namespace {

constexpr Colour ink{0.1, 0.3, 0.75};

std::string labelOf(const BooksLanguage& language) {
  return language.displaystr + " - " + formatNumber(language.total);
}

std::string chosenLabel(const LanguagePickerStyle& style) {
  if (languageChoice == "All" && !style.placeholder.empty()) return style.placeholder;
  auto chosen = std::ranges::find(BooksLanguageArray, languageChoice, &BooksLanguage::code);
  return labelOf(chosen == BooksLanguageArray.end() ? BooksLanguageArray.front() : *chosen);
}

}  // namespace

Group languagePicker(const LanguagePickerStyle& style, std::function<void()> chosen) {
  std::vector<std::string> labels;
  for (auto& language : BooksLanguageArray) labels.push_back(labelOf(language));
  constexpr double x = 410, top = 9;  // above the second column of tiles
  return dropDown({.x = x,
                   .y = top + style.height / 2,
                   .width = style.width,
                   .height = style.height,
                   .box = grey(1, style.hasBox ? 1 : 0.7),
                   .corner = style.hasBox ? 14 : style.height / 2,
                   .listHeight = style.listHeight,
                   .bar = style.hasBar,
                   .letters = {.size = 24, .colour = ink, .bold = style.isBold, .align = Align::centre}},
                  chosenLabel(style), labels, [chosen](int row) {
                    languageChoice = BooksLanguageArray[row].code;
                    chosen();
                  });
}

}  // namespace app::Reader
