// What the editors have said of a book: stars and a comment for each criterion.
#include <algorithm>
#include <cmath>

#include "app/creator/project_page/parts.h"
#include "app/table.h"

namespace app::creator {
namespace {

Overlay sheet;
Object hint;

void write(const std::string& words, double y) {
  sheet.text(words, 592, y, {.size = 25, .width = 490, .colour = black});
}

void explain(const Json& entry) {
  std::string comment = textAt(entry, "comments");
  if (comment.empty() || comment == "none")
    comment = "Editor has not given any specific comment on this criterion for your book.";
  hint.remove();
  showMsg(comment);
}

std::string starsOf(const Json& entry) {
  const int stars = int(std::floor(numberAt(entry, "rating").value_or(0)));
  return "creator/stars/" + std::to_string(std::clamp(stars, 0, 5)) + ".png";
}

void showOverall(const Json& entry) {
  Text name = sheet.text("Overall", 232, canvasHeight - 145, {.size = 40}).anchor(topLeft);
  Object stars = sheet.picture(starsOf(entry), 242 + name.width(), canvasHeight - 145).anchor(topLeft);
  for (const Object& part : {Object(name), stars}) part.onRelease([=] { explain(entry); });
}

}  // namespace

void showEditorRating(const std::string& editorRating, const std::string& bookName) {
  sheet.open("creator/editors_rating_page.png", 0.9);
  sheet.closeButton("creator/close.png", 40, 45);
  write(bookName, 140);
  write(textAt(usersessiondata, "fullname"), 190);
  Table list({.view = {.width = 580, .height = 240, .room = 20},
              .columns = {{0, 250, 25, {0, 0.4, 1}}, {280, 188}}});
  list.anchor(topLeft).at(212, 282).into(sheet.group());
  const Json rating = parseJson(editorRating).value_or(Json());
  for (auto& entry : valueAt(rating, "EditorRating")) {
    const std::string criterion = textAt(entry, "criteria");
    auto touched = [=] { explain(entry); };
    if (criterion == "Overall")
      showOverall(entry);
    else if (!criterion.empty())
      list.add({{.text = criterion, .touched = touched},
                {.picture = starsOf(entry), .scale = 0.8, .touched = touched}});
  }
  hint = sheet.picture("creator/editors_rating_help.png", centreX + 30, centreY + 25).scale(1.5);
  move(hint, {.xScale = 0.8, .yScale = 0.8}, 800ms);
  after(3000ms, [shown = hint] { shown.remove(); });
}

void removeEditorRating() { sheet.remove(); }

}  // namespace app::creator
