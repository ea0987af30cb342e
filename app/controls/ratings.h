// Stars for each criterion, as their maker reads them: a list, and the overall result in large letters below.
// A touch on one says why.
#pragma once

#include "app/controls/overlay.h"

namespace app {

struct Rating {
  std::string criterion;  // "": it isn't shown
  Path stars{};           // their picture; none without stars
  std::string comment{};  // "" and "none": there is none
};

struct RatingsPlace {
  double x, y, height;        // of the list
  double overallX, overallY;  // the top left corner of "Overall"
};
void listRatings(Overlay& sheet, const RatingsPlace& place, const std::vector<Rating>& ratings,
                 std::function<void(const std::string& comment)> explain);

}  // namespace app
