// What tells a child which book is which: the first picture that it has made, small.
#pragma once

#include "app/creator/books.h"

namespace app::creator {

inline constexpr double coverSide = 104;

Group coverOfOpenBook();  // as its pages are now

// They are drawn one after the other, so that a long list is there at once.
class Covers {
 public:
  void add(const KnownBook& book, double x, double y, const Group& into);  // its middle
  void forget();                                                           // those that have yet to be drawn

 private:
  struct Place {
    std::string folder;
    double x, y;
    Group into;
  };
  void drawNext();
  std::vector<Place> places_;  // the last one comes first
  Listener drawing_;
};

}  // namespace app::creator
