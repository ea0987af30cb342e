// Shows the editors' rating of a book: stars and a comment for each criterion.
#include <algorithm>
#include <cmath>

#include "app/controls/ratings.h"
#include "app/creator/project_page/parts.h"
#include "app/look.h"
#include "app/user.h"

namespace app::creator {
namespace {

Overlay sheet;

void showText(const std::string& words, double y) {
  sheet.text(words, 592, y, {.size = 25, .width = 490, .colour = look::ink});
}

std::string starsOf(const Json& entry) {
  const int stars = int(std::floor(numberAt(entry, "rating").value_or(0)));
  return "creator/stars/" + std::to_string(std::clamp(stars, 0, 5)) + ".png";
}

}  // namespace

void showEditorRating(const std::string& editorRating, const std::string& bookName) {
  sheet.open("creator/editors_rating_page.png", 0.9);
  sheet.closeButton("creator/close.png", 40, 45);
  showText(bookName, 160);
  showText(textAt(usersessiondata, "fullname"), 226);

  Object hint = picture("creator/editors_rating_help.png").at(centreX + 30, centreY + 25).scale(1.5);
  std::vector<Rating> ratings;
  const Json rating = parseJson(editorRating).value_or(Json());
  for (auto& entry : valueAt(rating, "EditorRating"))
    ratings.push_back({textAt(entry, "criteria"), starsOf(entry), textAt(entry, "comments")});
  listRatings(sheet, {.x = 212, .y = 282, .height = 240, .overallX = 232, .overallY = canvasHeight - 145},
              ratings, [hint](const std::string& comment) {
                hint.remove();
                showMsg(comment);
              });
  hint.into(sheet.group());
  move(hint, {.xScale = 0.8, .yScale = 0.8}, 800ms);
  after(3000ms, [hint] { hint.remove(); });
}

void removeEditorRating() { sheet.remove(); }

}  // namespace app::creator
