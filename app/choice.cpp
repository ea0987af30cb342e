#include "app/choice.h"

namespace app {

Choice choice(const ChoiceStyle& style, const std::string& first, const std::vector<std::string>& rows,
              std::function<void(int row)> chosen) {
  constexpr double margin = 10;
  const bool isCentred = style.letters.align == Align::centre;
  const double width = style.listWidth > 0 ? style.listWidth : style.width;

  Group all = group().at(style.x, style.y), closed = group().into(all);
  Object beside = rectangle(4 * canvasWidth, 4 * canvasHeight).fill(clear).swallowTouches().hide().into(all);
  Object box = roundedRectangle(style.width, style.height, style.corner).fill(style.box).into(closed);
  Text shown = text(first, style.letters).into(closed);
  shown.anchor(isCentred ? centre : left).at(isCentred ? 0 : margin - style.width / 2, 0);

  // Where the box was. A view as high as its rows needs no scrolling.
  Group opened = group().at(-style.width / 2, -style.height / 2).into(all).hide();
  TextStyle letters = style.letters;
  letters.width = width - 2 * margin;
  std::vector<Text> lines;
  double height = 0;
  for (auto& row : rows) {
    lines.push_back(text(row, letters).anchor(topLeft).at(margin, height + style.gap / 2));
    height += lines.back().height() + style.gap;
  }
  height = std::min(height, style.listHeight);
  if (style.list) rectangle(width + 4, height + 4).anchor(topLeft).at(-2, -2).fill(grey(0.6)).into(opened);
  Scroll list = scrollView({.width = width, .height = height, .ground = style.list, .bar = style.bar});
  list.anchor(topLeft).into(opened);
  auto open = [=](bool isOpen) {
    closed.visible(!isOpen);
    beside.visible(isOpen);
    opened.visible(isOpen);
    if (!isOpen) return;
    all.toFront();
    list.scrollTo(0, 0);  // its bar shows for a moment that there is more
  };
  for (int i = 0; i < int(rows.size()); ++i) {
    const Text& line = lines[i];
    Object area = rectangle(width, line.height() + style.gap).fill(clear).anchor(topLeft);
    area.at(0, line.y() - style.gap / 2).into(list.content());
    line.into(list.content());
    list.onRelease(area, [=, words = rows[i]] {
      shown.text(words);
      open(false);
      if (chosen) chosen(i);
    });
  }
  box.onRelease([=] { open(true); });
  beside.onPress([=] { open(false); });
  return {all, shown};
}

}  // namespace app
