// Lays texts out and paints them, with Qt's shaping.
#include "engine/text/text.h"

#include <QPainter>
#include <QTextLayout>
#include <algorithm>

#include "engine/stage/node.h"
#include "engine/text/font.h"

namespace engine {
namespace {

constexpr double capHeight = 0.725;                          // of the letters, in sizes
constexpr double baseline = lineHeight / 2 + capHeight / 2;  // capitals stand in the middle of their line
constexpr double overhang = 0.3;                             // marks reach this far out of the text's box
constexpr double anyWidth = 1e6;
constexpr qsizetype mostLetters = 20'000;  // a longer word, as in a damaged file, would take minutes to break

// The lines of a text, in the letters' own pixels.
struct Lines {
  QTextLayout layout;
  double width = 0, height = 0;

  Lines(std::string_view value, const TextStyle& style) {
    if (value.empty()) return;
    QString text = QString::fromUtf8(value.data(), qsizetype(value.size())).left(mostLetters);
    text.replace("\r\n", "\n").replace('\n', QChar::LineSeparator);
    QTextOption option;
    option.setUseDesignMetrics(true);
    option.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    bool wraps = style.width > 0;
    // A beginning measures as wide as in its line.
    if (!wraps) option.setFlags(QTextOption::IncludeTrailingSpaces);
    layout.setText(text);
    layout.setFont(letterFont(style.bold));
    layout.setTextOption(option);

    width = wraps ? style.width * letterHeight / style.size : 0;
    double widest = 0;
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
      line.setLineWidth(wraps ? width : anyWidth);
      widest = std::max(widest, line.naturalTextWidth());
    }
    layout.endLayout();
    if (!wraps) width = widest;
    double room = style.align == Align::centre ? 0.5 : style.align == Align::right ? 1 : 0, end = width;
    // Arabic and Hebrew begin on the right: of their widest line, since much stands beside a single one.
    if (room == 0 && text.isRightToLeft()) room = 1, end = widest;
    for (int i = 0; i < layout.lineCount(); ++i) {
      QTextLine line = layout.lineAt(i);
      line.setPosition(
          {(end - line.naturalTextWidth()) * room, height + baseline * letterHeight - line.ascent()});
      height += lineHeight * letterHeight;
    }
  }
};

class Words : public Content, public Lettering {
 public:
  std::string value;
  TextStyle style;
  TextSize size;

  Words(std::string text, TextStyle how) : value(std::move(text)), style(how) { changed(); }

  void changed() {
    size = measure(value, style);
    width = size.width + 2 * margin();
    height = size.height + 2 * margin();
    kept = nullptr;
  }
  double margin() const { return style.size * overhang; }

  void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) override {
    if (size.width > 0)
      painter.picture(*this, place * Matrix::shift(-margin(), -margin()), {1, 1, 1, alpha}, node.blend);
  }
  void resized(Node& node) override {  // its own size stays
    node.width = size.width;
    node.height = size.height;
  }
  void tint(Colour colour) override {
    style.colour = colour;
    kept = nullptr;
  }
  void fill(const Fill& fill) override { tint(fill.from); }
  std::string describe() const override { return value; }

  void draw(QPainter& painter) override {
    painter.translate(margin(), margin());
    painter.scale(style.size / letterHeight, style.size / letterHeight);
    Lines lines(value, style);
    painter.setPen(toQt(style.colour));
    lines.layout.draw(&painter, {0, 0});
  }
};

Words* words(const Object& object) {
  return object.node() ? dynamic_cast<Words*>(object.node()->content.get()) : nullptr;
}

template <class Change>
const Text& change(const Text& text, Change change) {
  if (auto* inside = words(text); inside && text.exists()) {
    change(*inside);
    inside->changed();
    text.size(0, 0);
  }
  return text;
}

}  // namespace

TextSize measure(std::string_view value, const TextStyle& style) {
  if (value.empty() || style.size <= 0) return {};
  Lines lines(value, style);
  double unit = style.size / letterHeight;
  return {style.width > 0 ? style.width : lines.width * unit,
          lines.layout.lineCount() * lineHeight * style.size};
}

TextStyle fitting(std::string_view value, TextStyle style, double height) {
  constexpr double smallest = 8;
  while (style.size > smallest && measure(value, style).height > height) --style.size;
  return style;
}

std::string lowerCase(std::string_view text) {
  return QString::fromUtf8(text.data(), qsizetype(text.size())).toLower().toStdString();
}

const std::string& Text::text() const {
  static const std::string none;
  auto* inside = words(*this);
  return inside ? inside->value : none;
}
const Text& Text::text(std::string value) const {
  if (value == text()) return *this;
  return change(*this, [&](Words& words) { words.value = std::move(value); });
}
const Text& Text::colour(Colour colour) const {
  return change(*this, [&](Words& words) { words.style.colour = colour; });
}
const Text& Text::textSize(double size) const {
  return change(*this, [&](Words& words) { words.style.size = size; });
}

Text text(std::string value, TextStyle style) {
  auto inside = std::make_unique<Words>(std::move(value), style);
  TextSize size = inside->size;
  return place(std::move(inside), size.width, size.height);
}

}  // namespace engine
