#include "app/controls/drop_down.h"

#include "app/controls/scroll_hint.h"

namespace app {
namespace {
constexpr double margin = 10;            // left and right of the text
constexpr double rim = 6;                // around the list
constexpr double arrow = 26;             // width of the arrow at the right end of the box
constexpr Colour current{1, 0.89, 0.6};  // background of the chosen row

Listener listKeys;  // only one list is open at a time

struct ListRow {
  Group content;
  double top, height;
};

std::vector<ListRow> createRows(const DropDownStyle& style, const TextStyle& letters,
                                const std::vector<std::string>& texts) {
  std::vector<ListRow> rows;
  double top = 0;
  for (auto& text : texts) {
    Group content = group();
    double x = margin;
    if (!style.pictures.empty()) {
      Object icon = picture(style.pictures + text + ".png").anchor(left).into(content);
      icon.x(margin / 2);
      x = icon.width() + margin;
    }
    Text words =
        engine::text(text, style.rowHeight > 0 ? shrinkToFit(text, letters, style.rowHeight) : letters);
    words.anchor(left).at(x, 0).into(content);
    const double height = style.rowHeight > 0 ? style.rowHeight : words.height() + style.gap;
    rows.push_back({content.at(0, top + height / 2), top, height});
    top += height;
  }
  return rows;
}

// Adds a scroll view with a border to the group.
Scroll addListView(const Group& into, double width, double height, bool hasBar) {
  roundedRectangle(width + 2 * rim, height + 2 * rim, 10)
      .anchor(topLeft)
      .at(-rim, -rim)
      .fill(white)
      .stroke(listEdge, 2)
      .into(into);
  Scroll view = scrollView({.width = width, .height = height, .background = white, .bar = hasBar});
  view.anchor(topLeft).into(into);
  return view;
}

// The parts of a drop-down that appear or disappear when its list opens or closes.
struct DropDownParts {
  Group box, list;  // the list replaces the box
  Object outside;   // closes the list when it is touched
  // When the list opens, a row appears under the finger. The second tap of a double tap would choose this
  // row. This area in front of the row blocks that tap, and lets all other touches through.
  Object tapFilter;

  void show(bool isOpen) const {
    box.visible(!isOpen);
    for (Object part : {outside, Object(list), tapFilter}) part.visible(isOpen);
  }
};

void closeList(const DropDownParts& parts) {
  parts.show(false);
  listKeys.remove();
}

void openList(const DropDownParts& parts) {
  parts.show(true);
  listKeys.remove();
  listKeys = onKey([=](const Key& key) {  // the back key closes the list, not the page
    const bool isBack = key.name == "back" || key.name == "escape";
    if (!parts.list.exists()) listKeys.remove();
    if (!parts.list.exists() || !isBack) return false;
    if (!key.down) closeList(parts);
    return true;
  });
  after(400ms, [=] { parts.tapFilter.hide(); });
}
}  // namespace

DropDown dropDown(const DropDownStyle& style, const std::string& first, const std::vector<std::string>& texts,
                  std::function<void(int row)> chosen) {
  const double width = style.listWidth > 0 ? style.listWidth : style.width;

  Group all = group().at(style.x, style.y), closed = group().into(all);
  Object outside = rectangle(4 * canvasWidth, 4 * canvasHeight).fill(clear).swallowTouches().hide().into(all);
  Object box = roundedRectangle(style.width, style.height, style.corner).fill(style.box).into(closed);
  if (style.box.a > 0) box.stroke(listEdge, 2);
  picture("assets/open_list.png").at(style.width / 2 - arrow / 2 - 5, 0).into(closed);
  TextStyle letters = style.letters;
  letters.width = style.width - 2 * margin - arrow;
  const DropDown result(all, text("", letters).x(-arrow / 2).into(closed), letters, style.height);
  result.text(first);

  // The open list replaces the box. Its view is no higher than its rows, so that a short list doesn't
  // scroll.
  Group opened = group().at(-style.width / 2, -style.height / 2).into(all).hide();
  letters.width = width - 2 * margin;
  const std::vector<ListRow> rows = createRows(style, letters, texts);
  const double height = rows.empty() ? 0 : std::min(rows.back().top + rows.back().height, style.listHeight);
  const Scroll list = addListView(opened, width, height, style.bar);
  const Object tapFilter = rectangle(style.width, style.height).fill(clear).hide().into(all);
  ignoreAccidentalTaps(tapFilter).onTouch([](const Touch&) { return false; });
  const DropDownParts parts{closed, opened, outside, tapFilter};
  std::vector<Object> areas;
  for (int i = 0; i < int(rows.size()); ++i) {
    const ListRow& row = rows[i];
    Object area = rectangle(width, row.height).fill(clear).anchor(topLeft).at(0, row.top);
    area.into(list.content());
    areas.push_back(area);
    row.content.into(list.content());
    list.onRelease(area, [=, words = texts[i]] {
      result.text(words);
      closeList(parts);
      if (chosen) chosen(i);
    });
  }
  showScrollHint(list);
  box.onRelease([=] {
    for (std::size_t i = 0; i < areas.size(); ++i) areas[i].fill(texts[i] == result.text() ? current : clear);
    openList(parts);
    all.toFront();
    // Opens the list upwards if there is no room below.
    const double top = -style.height / 2;
    const bool hasRoom = all.toCanvas(0, top + height + rim).second < canvasHeight;
    opened.y(hasRoom ? top : -top - height);
    list.scrollTo(0, 0);  // shows the scroll bar for a moment
  });
  outside.onPress([=] { closeList(parts); });
  return result;
}

}  // namespace app
