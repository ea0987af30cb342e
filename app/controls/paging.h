// One pager for all screens that turn pages of tiles.
//
//   pager.open({.look = &carousel, .size = 8, .offset = &TopicsOffset, .base = 1, .count = topicCount,
//               .draw = drawTopics});
//   pager.refresh();   // the tiles have changed
//   pager.remove();
#pragma once

#include "app/fields.h"

namespace app {

struct PagingLook {
  const char* arrows;  // the folder of next.png and prev.png
  double arrowY, arrowScale;
  bool turnsByArrows;  // the arrows take touches; else `turningArea` does
  bool hasNeighbours;  // the pages before and behind are built beside, and slide along
  Ms slide;
  Ms rest;  // after a turn, until the next one
  double fade;
  Easing forward, back;
};

inline constexpr PagingLook shelves{.arrows = "Reader/assets/",
                                    .arrowY = centreY + 50,
                                    .arrowScale = 1,
                                    .turnsByArrows = false,
                                    .hasNeighbours = false,
                                    .slide = 300ms,
                                    .rest = 400ms,  // one gesture turns one page, and so does a double tap
                                    .fade = 0.5,
                                    .forward = sineInOut,
                                    .back = cubicInOut};
inline constexpr PagingLook carousel{.arrows = "assets/",
                                     .arrowY = canvasHeight - 40,
                                     .arrowScale = 0.9,
                                     .turnsByArrows = true,
                                     .hasNeighbours = true,
                                     .slide = 1500ms,
                                     .rest = 1501ms,
                                     .fade = 1,
                                     .forward = linear,
                                     .back = linear};

struct Paging {
  const PagingLook* look = &carousel;
  int size = 8;           // tiles on a page; 0: all stand on one
  int* offset = nullptr;  // of the first tile shown
  int base = 0;           // what `offset` says of the very first
  std::function<int()> count;
  // Whether there is a page before (-1) or behind (1), where `count` doesn't tell.
  std::function<bool(int by)> has{};
  // Fills a page with the tiles from `first` on, counted from 0. A page that is drawn beside the one shown
  // slides in later as it is.
  std::function<void(const Group& page, int first, bool isBeside)> draw;
  std::function<void()> turned{};  // the page shown is another one, or has been drawn again
};

class Pager {
 public:
  Group open(Paging paging);  // what is built afterwards stands above the pages and arrows
  void remove();
  bool isOpen() const { return all_.exists(); }

  void refresh();      // draws again, also during a slide, which ends
  bool turn(int by);   // 1: forward, -1: back; false when there is no such page, or while busy
  void slide(int by);  // for whoever changes `offset` alone
  bool busy() const { return rest_.running(); }

  std::string label() const;  // "Page : 2/3"

 private:
  int first() const { return *paging_.offset - paging_.base; }
  bool has(int by) const;
  void settle();
  void build(int by);
  void showArrows();

  Paging paging_;
  Group all_, strip_;
  std::map<int, Group> pages_;  // by their first tile
  Object next_, previous_;
  Move slide_;
  Timer rest_;
};

// Takes the touches that nothing else on the page wants: the finger swipes, or taps near an edge. Tells 1,
// -1, or 0 for neither.
Object turningArea(std::function<void(int by)> turn);

}  // namespace app
