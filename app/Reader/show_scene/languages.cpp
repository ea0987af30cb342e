// The language picker: the chosen language with its number of books, and a list that opens in its place.
#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/Reader/show_scene/home.h"

namespace app::Reader {
namespace {

constexpr double x = 330, top = 9;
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
  const TextStyle letters{.size = 24, .colour = ink, .bold = look.isBold};
  Group picker = group(), closed = group().into(picker);
  Object ground = roundedRectangle(look.width, look.height, look.hasBox ? 0 : look.height / 2).into(closed);
  ground.at(x, top + look.height / 2).alpha(look.hasBox ? 1 : 0.7);
  Text label = text(chosenLine(look), letters).at(x, top + look.height / 2).into(closed);

  constexpr double row = 40;
  const double rows = row * double(BooksLanguageArray.size()) + row / 2;
  Scroll list = scrollView(
      {.width = look.width, .height = std::min(look.listHeight, rows), .ground = white, .bar = look.hasBar});
  list.anchor(engine::top).at(x, top).into(picker).hide();
  double y = 30;
  for (auto& language : BooksLanguageArray) {
    text(lineOf(language), letters).at(look.width / 2, y).into(list.content());
    Object area = rectangle(look.width, row).fill(clear).at(look.width / 2, y).into(list.content());
    list.onRelease(area, [=] {
      languageChoice = language.code;
      label.text(lineOf(language));
      closed.show();
      list.hide();
      chosen();
    });
    y += row;
  }
  ground.onRelease([=] {
    closed.hide();
    list.show();
  });
  return picker;
}

}  // namespace app::Reader
