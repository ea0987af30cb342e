#include "app/controls/ratings.h"

#include "app/controls/table.h"
#include "app/look.h"

namespace app {
namespace {

using look::blue;
constexpr double starsX = 280;

std::string commentOf(const Rating& rating) {
  return rating.comment.empty() || rating.comment == "none"
             ? "Editor has not given any specific comment on this criterion for your book."
             : rating.comment;
}

}  // namespace

void listRatings(Overlay& sheet, const RatingsLayout& layout, const std::vector<Rating>& ratings,
                 std::function<void(const std::string& comment)> explain) {
  Table list({.view = {.width = 580, .height = layout.height, .room = 20},
              .columns = {{0, 250, 25, blue}, {starsX, 240}},
              .middle = true});
  list.anchor(topLeft).at(layout.x, layout.y).into(sheet.group());
  for (auto& rating : ratings) {
    auto touched = [explain, comment = commentOf(rating)] { explain(comment); };
    if (rating.criterion == "Overall") {
      Text name = sheet.text("Overall", layout.overallX, layout.overallY, {.size = 40}).anchor(topLeft);
      name.onRelease(touched);
      if (!rating.stars.empty())
        sheet.picture(rating.stars, layout.overallX + name.width() + 10, layout.overallY)
            .anchor(topLeft)
            .onRelease(touched);
    } else if (!rating.criterion.empty()) {
      const auto row = list.add({{.text = rating.criterion, .touched = touched},
                                 {.picture = rating.stars, .scale = 0.8, .touched = touched}});
      row.shown[1].anchor(left).x(starsX);
    }
  }
}

}  // namespace app
