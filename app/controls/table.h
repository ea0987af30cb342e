// A list of rows with columns and a line below each, in a scroll view.
//
//   Table works({.view = {.width = 860, .height = 385}, .columns = {{0, 300}, {320, 210}}});
//   works.anchor(topLeft).at(82, 150).into(page);
//   works.add({{.text = name, .touched = open}, {.picture = "creator/stars/3.png"}});
#pragma once

#include "app/fields.h"
#include "app/look.h"

namespace app {

struct Column {
  double x, width;  // texts wrap at its width, pictures stand in its middle
  double size = 24;
  Colour colour = look::ink;
};

struct TableStyle {
  ScrollStyle view;
  std::vector<Column> columns;
  double gap = 10;       // above and below what a row shows
  double rowHeight = 0;  // at least, without the gaps
  bool middle = false;   // texts stand in the middle of their row, not at its top
};

// A text, a picture, or neither. `touched` serves the row's whole height, and beside a text all up to the
// next column.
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
    std::vector<Object> shown;  // one for each cell, to change later; empty where it shows nothing
  };

  Table() = default;
  explicit Table(TableStyle style);
  Row add(const std::vector<Cell>& cells);
  void scrollDown(double down, Ms time = 0ms) const;  // as far as there are rows

 private:
  TableStyle style_;
  double end_ = 0;  // of the rows so far
};

}  // namespace app
