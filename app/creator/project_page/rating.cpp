// What the editors have said of a book: stars and a comment for each criterion.
#include <algorithm>
#include <cmath>

#include "app/creator/project_page/parts.h"

namespace app::creator {
namespace {

Overlay sheet;
Object hint;

void write(const std::string& words, double y) {
  sheet.text(words, 592, y, {.size = 25, .width = 490, .colour = black});
}

// A touch on either of them shows the comment.
void explains(const Object& part, const Json& entry, const Scroll& list = {}) {
  std::string comment = textAt(entry, "comments");
  if (comment.empty() || comment == "none")
    comment = "Editor has not given any specific comment on this criterion for your book.";
  auto show = [comment] {
    hint.remove();
    showMsg(comment);
  };
  list.exists() ? list.onRelease(part, show) : void(part.onRelease(show));
}

Object starsOf(const Json& entry) {
  const int stars = int(std::floor(numberAt(entry, "rating").value_or(0)));
  return picture("creator/stars/" + std::to_string(std::clamp(stars, 0, 5)) + ".png");
}

void showOverall(const Json& entry) {
  Text name = sheet.text("Overall", 232, canvasHeight - 145, {.size = 40}).anchor(topLeft);
  Object stars =
      starsOf(entry).anchor(topLeft).at(242 + name.width(), canvasHeight - 145).into(sheet.group());
  explains(name, entry);
  explains(stars, entry);
}

double addRow(const Scroll& list, const Json& entry, double y) {
  Text name = text(textAt(entry, "criteria"), {.size = 25, .width = 250, .colour = {0, 0.4, 1}});
  name.anchor(topLeft).at(0, y + 10).into(list.content());
  Object stars =
      starsOf(entry).scale(0.8).anchor(left).at(280, y + 10 + name.height() / 2).into(list.content());
  explains(name, entry, list);
  explains(stars, entry, list);
  line(0, 0, 560, 0).stroke(grey(0, 0.3), 1).at(0, y + name.height() + 20).into(list.content());
  return name.height() + 20;
}

}  // namespace

void showEditorRating(const std::string& editorRating, const std::string& bookName) {
  sheet.open("creator/editors_rating_page.png", 0.9);
  sheet.closeButton("creator/close.png", 40, 45);
  write(bookName, 140);
  write(textAt(usersessiondata, "fullname"), 190);
  Scroll list = scrollView({.width = 580, .height = 240, .room = 20}).anchor(topLeft).at(212, 282);
  list.into(sheet.group());
  const Json rating = parseJson(editorRating).value_or(Json());
  double y = 0;
  for (auto& entry : valueAt(rating, "EditorRating")) {
    const std::string criterion = textAt(entry, "criteria");
    if (criterion == "Overall")
      showOverall(entry);
    else if (!criterion.empty())
      y += addRow(list, entry, y);
  }
  hint = sheet.picture("creator/editors_rating_help.png", centreX + 30, centreY + 25).scale(1.5);
  move(hint, {.xScale = 0.8, .yScale = 0.8}, 800ms);
  after(3000ms, [shown = hint] { shown.remove(); });
}

void removeEditorRating() { sheet.remove(); }

}  // namespace app::creator
