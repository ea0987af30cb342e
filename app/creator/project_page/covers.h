// Small book covers, so that children recognize their books. Each shows the first frame that isn't empty.
#pragma once

#include "app/creator/books.h"

namespace app::creator {

inline constexpr double coverSide = 104;

Group coverOfOpenBook();  // shows unsaved changes, too

// Draws the covers one after the other, so that a long list appears without delay.
class Covers {
 public:
  void add(const KnownBook& book, double x, double y, const Group& into);  // (x, y): its centre
  void cancelDrawing();  // cancels covers that aren't drawn yet

 private:
  struct Place {
    std::string folder;
    double x, y;
    Group into;
  };
  void drawNext();
  std::vector<Place> places_;  // of the covers that aren't drawn yet; the last one is drawn next
  Listener drawing_;
};

}  // namespace app::creator
