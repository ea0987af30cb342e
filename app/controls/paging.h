// A pager for screens that show tiles on several pages, such as the library's shelves and the list of
// classes.
//
//   pager.open({.look = &carousel, .size = 8, .offset = &TopicsOffset, .base = 1, .count = topicCount,
//               .draw = drawTopics});
//   pager.refresh();   // the tiles have changed
//   pager.remove();
#pragma once

#include "app/globals.h"

namespace app {

struct PagingLook {
  const char* arrows;  // folder of next.png and prev.png
  double arrowY, arrowScale;
  bool turnsByArrows;  // by touching the arrows; otherwise by `pageTurnArea`
  bool hasNeighbours;  // draws the previous and the next page in advance, so that they slide along
  Ms slide;
  Ms cooldown;  // minimum time between two turns
  double fade;
  Easing forward, back;
};

inline constexpr PagingLook shelves{.arrows = "Reader/assets/",
                                    .arrowY = centreY + 50,
                                    .arrowScale = 1,
                                    .turnsByArrows = false,
                                    .hasNeighbours = false,
                                    .slide = 300ms,
                                    .cooldown = 400ms,  // a double tap turns only one page
                                    .fade = 0.5,
                                    .forward = sineInOut,
                                    .back = cubicInOut};
inline constexpr PagingLook carousel{.arrows = "assets/",
                                     .arrowY = canvasHeight - 40,
                                     .arrowScale = 0.9,
                                     .turnsByArrows = true,
                                     .hasNeighbours = true,
                                     .slide = 1500ms,
                                     .cooldown = 1501ms,
                                     .fade = 1,
                                     .forward = linear,
                                     .back = linear};

struct Paging {
  const PagingLook* look = &carousel;
  int size = 8;  // tiles on a page; 0: all on one page
  // `offset` points to a variable of the caller, which contains the number of the first tile on the current
  // page. The tiles are numbered from `base` on.
  int* offset = nullptr;
  int base = 0;
  std::function<int()> count;  // the number of all tiles
  // Whether there is a previous (-1) or next (1) page, if `count` can't tell.
  std::function<bool(int by)> has{};
  // Adds the tiles from `first` on (counted from 0) to a page. `isNeighbour`: the page is drawn in advance,
  // and is not drawn again when it slides in.
  std::function<void(const Group& page, int first, bool isNeighbour)> draw;
  std::function<void()> turned{};  // called when the page has changed or has been redrawn
};

class Pager {
 public:
  // Returns the group with the pages and the arrows. Objects that the caller creates after this call appear
  // above them.
  Group open(Paging paging);
  void remove();
  bool isOpen() const { return all_.exists(); }

  void refresh();     // redraws; ends a running slide
  bool turn(int by);  // 1: next, -1: previous; returns false if there is no such page, or while `busy`
  // Slides to the next (1) or previous (-1) page. Unlike `turn`, it doesn't change `offset`: the caller does.
  void slide(int by);
  bool busy() const { return cooldown_.running(); }

  std::string label() const;  // "Page : 2/3"

 private:
  int first() const { return *paging_.offset - paging_.base; }
  bool has(int by) const;
  void arrangePages();
  void buildPage(int by);
  void showArrows();

  Paging paging_;
  Group all_, strip_;
  std::map<int, Group> pages_;  // by the number of their first tile
  Object next_, previous_;
  Move slide_;
  Timer cooldown_;
};

// A touch area behind the controls of a page. Calls `turn` after each touch: 1 (next) or -1 (previous) for a
// swipe or a tap near an edge, otherwise 0.
Object pageTurnArea(std::function<void(int by)> turn);

}  // namespace app
