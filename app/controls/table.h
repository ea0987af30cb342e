// A scrolling list of rows with columns, and a line below each row.
//
//   Table works({.view = {.width = 860, .height = 385}, .columns = {{0, 300}, {320, 210}}});
//   works.anchor(topLeft).at(82, 150).into(page);
//   works.add({{.text = name, .touched = open}, {.picture = "creator/stars/3.png"}});
#pragma once

#include "app/globals.h"
#include "app/look.h"

namespace app {

struct Column {
  double x, width;  // texts wrap at `width`, pictures are centred in it
  double size = 24;
  Colour colour = look::ink;
};

struct TableStyle {
  ScrollStyle view;
  std::vector<Column> columns;
  double gap = 10;       // above and below the content of a row
  double rowHeight = 0;  // minimum, without the gaps
  bool middle = false;   // texts are centred vertically, instead of at the top of the row
};

// A text, a picture, or neither. `touched` is called when this cell is touched. The touch area has the height
// of the row and the width of the column. For a text, it also includes the space up to the next column.
struct Cell {
  std::string text{};
  Path picture{};
  double scale = 1;
  std::function<void()> touched{};
};

class Table : public Scroll {
 public:
  struct Row {
    double top, height;
    std::vector<Object> shown;  // one object for each cell, for later changes; empty for an empty cell
  };

  Table() = default;
  explicit Table(TableStyle style);
  Row add(const std::vector<Cell>& cells);
  // `down`: the new distance from the top of the list. Scrolling stops at the last row.
  void scrollDown(double down, Ms time = 0ms) const;

 private:
  TableStyle style_;
  double end_ = 0;  // bottom of the last row
};

}  // namespace app
