// Shows the stars of each criterion to the author of a book: a list, and the overall rating in large letters
// below. A touch on a rating shows its comment.
#pragma once

#include "app/controls/overlay.h"

namespace app {

struct Rating {
  std::string criterion;  // "": the rating isn't shown
  Path stars{};           // picture of the stars; empty if there are none
  std::string comment{};  // "" or "none": no comment
};

struct RatingsLayout {
  double x, y, height;        // of the list
  double overallX, overallY;  // top left corner of "Overall"
};
void listRatings(Overlay& sheet, const RatingsLayout& layout, const std::vector<Rating>& ratings,
                 std::function<void(const std::string& comment)> explain);

}  // namespace app
