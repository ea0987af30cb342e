#include "app/controls/choice.h"

#include "app/controls/more.h"

namespace app {
namespace {
constexpr double margin = 10;            // left and right of the words
constexpr double rim = 6;                // of the list
constexpr double arrow = 26;             // what says that there is more has this room, right of them
constexpr Colour current{1, 0.89, 0.6};  // behind the row that is chosen

Listener listKeys;  // while it is open: there is only one
}  // namespace

Choice choice(const ChoiceStyle& style, const std::string& first, const std::vector<std::string>& rows,
              std::function<void(int row)> chosen) {
  const double width = style.listWidth > 0 ? style.listWidth : style.width;

  Group all = group().at(style.x, style.y), closed = group().into(all);
  Object beside = rectangle(4 * canvasWidth, 4 * canvasHeight).fill(clear).swallowTouches().hide().into(all);
  Object box = roundedRectangle(style.width, style.height, style.corner).fill(style.box).into(closed);
  if (style.box.a > 0) box.stroke(listEdge, 2);
  picture("assets/open_list.png").at(style.width / 2 - arrow / 2 - 5, 0).into(closed);
  TextStyle letters = style.letters;
  letters.width = style.width - 2 * margin - arrow;
  const Choice made(all, text("", letters).x(-arrow / 2).into(closed), letters, style.height);
  made.text(first);

  // In the box's place. A view as high as its rows needs no scrolling.
  Group opened = group().at(-style.width / 2, -style.height / 2).into(all).hide();
  letters.width = width - 2 * margin;
  struct Line {
    Group shown;
    double top, height;
  };
  std::vector<Line> lines;
  double height = 0;
  for (auto& row : rows) {
    Group line = group();
    double x = margin;
    if (!style.pictures.empty()) {
      Object beside = picture(style.pictures + row + ".png").anchor(left).into(line);
      beside.x(margin / 2);
      x = beside.width() + margin;
    }
    Text words = text(row, style.rowHeight > 0 ? fitting(row, letters, style.rowHeight) : letters);
    words.anchor(left).at(x, 0).into(line);
    const double high = style.rowHeight > 0 ? style.rowHeight : words.height() + style.gap;
    lines.push_back({line.at(0, height + high / 2), height, high});
    height += high;
  }
  height = std::min(height, style.listHeight);
  roundedRectangle(width + 2 * rim, height + 2 * rim, 10)
      .anchor(topLeft)
      .at(-rim, -rim)
      .fill(white)
      .stroke(listEdge, 2)
      .into(opened);
  Scroll list = scrollView({.width = width, .height = height, .ground = white, .bar = style.bar});
  list.anchor(topLeft).into(opened);
  // A row has come up where the box was touched. Touches go through to it, but not the second of two quick
  // ones.
  const Object boxPlace = rectangle(style.width, style.height).fill(clear).hide().into(all);
  mustBeMeant(boxPlace).onTouch([](const Touch&) { return false; });
  auto show = [=](bool isOpen) {
    closed.visible(!isOpen);
    for (Object part : {beside, Object(opened), boxPlace}) part.visible(isOpen);
  };
  auto open = [=](bool isOpen) {
    show(isOpen);
    listKeys.remove();
    if (!isOpen) return;
    listKeys = onKey([=](const Key& key) {  // who goes back leaves the list, not the page
      const bool isBack = key.name == "back" || key.name == "escape";
      if (!opened.exists() || (isBack && !key.down)) listKeys.remove();
      if (!opened.exists() || !isBack) return false;
      if (!key.down) show(false);
      return true;
    });
    all.toFront();
    // Where the screen ends too early for it, the list goes up from the box.
    const double top = -style.height / 2;
    const bool hasRoom = all.toCanvas(0, top + height + rim).second < canvasHeight;
    opened.y(hasRoom ? top : -top - height);
    list.scrollTo(0, 0);  // its bar shows for a moment that there is more
    after(400ms, [=] { boxPlace.hide(); });
  };
  std::vector<Object> areas;
  for (int i = 0; i < int(rows.size()); ++i) {
    const Line& line = lines[i];
    Object area = rectangle(width, line.height).fill(clear).anchor(topLeft).at(0, line.top);
    area.into(list.content());
    areas.push_back(area);
    line.shown.into(list.content());
    list.onRelease(area, [=, words = rows[i]] {
      made.text(words);
      open(false);
      if (chosen) chosen(i);
    });
  }
  showMore(list);
  box.onRelease([=] {
    for (std::size_t i = 0; i < areas.size(); ++i) areas[i].fill(rows[i] == made.text() ? current : clear);
    open(true);
  });
  beside.onPress([=] { open(false); });
  return made;
}

}  // namespace app
