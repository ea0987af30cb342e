#include "app/controls/table.h"

#include <algorithm>

#include "app/controls/scroll_hint.h"

namespace app {
namespace {

// Returns the middle of the widest gap between two columns, or after the last one.
double widestGap(const TableStyle& style) {
  double widest = 0, middle = style.view.width;
  for (std::size_t i = 0; i < style.columns.size(); ++i) {
    const double end = style.columns[i].x + style.columns[i].width,
                 next = i + 1 < style.columns.size() ? style.columns[i + 1].x : style.view.width;
    if (next - end <= widest) continue;
    widest = next - end;
    middle = (end + next) / 2;
  }
  return middle;
}

}  // namespace

Table::Table(TableStyle style) : Scroll(scrollView(style.view)), style_(std::move(style)) {
  after(0ms, [list = Scroll(*this), x = widestGap(style_)] {  // its rows have been added by then
    if (list.exists()) showScrollHint(list, x);
  });
}

Table::Row Table::add(const std::vector<Cell>& cells) {
  Row row{end_, style_.rowHeight, {}};
  for (std::size_t i = 0; i < cells.size(); ++i) {
    const Column& column = style_.columns[i];
    const Cell& cell = cells[i];
    Object shown;
    if (!cell.picture.empty())
      shown = engine::picture(cell.picture).scale(cell.scale);
    else if (!cell.text.empty())
      shown = engine::text(cell.text, {.size = column.size, .width = column.width, .colour = column.colour})
                  .anchor(topLeft)
                  .at(column.x, row.top + style_.gap);
    shown.into(content());
    row.height = std::max(row.height, shown.height() * shown.yScale());
    row.shown.push_back(shown);
  }
  row.height += 2 * style_.gap;
  end_ += row.height;

  for (std::size_t i = 0; i < cells.size(); ++i) {
    const Column& column = style_.columns[i];
    const bool isPicture = !cells[i].picture.empty();
    const double middle = row.top + row.height / 2;
    if (isPicture)
      row.shown[i].at(column.x + column.width / 2, middle);
    else if (style_.middle)
      row.shown[i].anchor(left).y(middle);
    if (!cells[i].touched) continue;
    const double next = i + 1 < style_.columns.size() ? style_.columns[i + 1].x : width(),
                 wide = isPicture ? column.width : next - column.x;
    Object area = rectangle(wide, row.height).fill(clear).anchor(topLeft).at(column.x, row.top);
    onRelease(area.into(content()), cells[i].touched);
  }
  line(0, 0, width(), 0).stroke(grey(0.3, 0.3), 1).at(0, end_).into(content());
  return row;
}

void Table::scrollDown(double down, Ms time) const {
  scrollTo(0, std::clamp(down, 0.0, std::max(0.0, end_ + style_.view.room - height())), time);
}

}  // namespace app
