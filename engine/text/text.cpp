// Text layout and painting, with Qt's text shaping.
#include "engine/text/text.h"

#include <QPainter>
#include <QTextLayout>
#include <algorithm>

#include "engine/stage/node.h"
#include "engine/text/font.h"

namespace engine {
namespace {

constexpr double capHeight = 0.725;                          // times the text size
constexpr double baseline = lineHeight / 2 + capHeight / 2;  // centres capitals in the line
// How far letters and their accents may extend beyond the text's box, as a multiple of the text size.
constexpr double overhang = 0.3;
constexpr double anyWidth = 1e6;
// Longer texts are cut off. In a damaged file a word can be so long that it takes minutes to break it into
// lines.
constexpr qsizetype maxLetters = 20'000;

// The lines of a text, laid out with letterFont(), which has one fixed size. Callers scale them to the size
// of the text.
struct Lines {
  QTextLayout layout;
  double width = 0, height = 0;

  Lines(std::string_view value, const TextStyle& style) {
    if (value.empty()) return;
    QString text = QString::fromUtf8(value.data(), qsizetype(value.size())).left(maxLetters);
    text.replace("\r\n", "\n").replace('\n', QChar::LineSeparator);
    QTextOption option;
    option.setUseDesignMetrics(true);
    option.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    bool wraps = style.width > 0;
    // A space at the end of the text counts towards its width, as it does in the middle of a line.
    if (!wraps) option.setFlags(QTextOption::IncludeTrailingSpaces);
    layout.setText(text);
    layout.setFont(letterFont(style.bold));
    layout.setTextOption(option);

    width = wraps ? style.width * fontPixelSize / style.size : 0;
    double widest = 0;
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
      line.setLineWidth(wraps ? width : anyWidth);
      widest = std::max(widest, line.naturalTextWidth());
    }
    layout.endLayout();
    if (!wraps) width = widest;
    double side = style.align == Align::centre ? 0.5 : style.align == Align::right ? 1 : 0, end = width;
    // With Align::left, the lines of an Arabic or Hebrew text are aligned at the right edge of the widest
    // line. So a text with a single line stays at the left, as in other languages.
    if (side == 0 && text.isRightToLeft()) side = 1, end = widest;
    for (int i = 0; i < layout.lineCount(); ++i) {
      QTextLine line = layout.lineAt(i);
      line.setPosition(
          {(end - line.naturalTextWidth()) * side, height + baseline * fontPixelSize - line.ascent()});
      height += lineHeight * fontPixelSize;
    }
  }
};

class TextContent : public Content, public QtSource {
 public:
  std::string value;
  TextStyle style;
  TextSize size;

  TextContent(std::string text, TextStyle how) : value(std::move(text)), style(how) { changed(); }

  void changed() {
    size = measure(value, style);
    width = size.width + 2 * margin();
    height = size.height + 2 * margin();
    cachedTexture = nullptr;
  }
  double margin() const { return style.size * overhang; }

  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    if (size.width > 0)
      painter.picture(*this, transform * Matrix::shift(-margin(), -margin()), {1, 1, 1, alpha}, node.blend);
  }
  void resized(Node& node) override {  // keeps the text's own size
    node.width = size.width;
    node.height = size.height;
  }
  void tint(Colour colour) override {
    style.colour = colour;
    cachedTexture = nullptr;
  }
  void fill(const Fill& fill) override { tint(fill.from); }
  std::string describe() const override { return value; }

  void draw(QPainter& painter) override {
    painter.translate(margin(), margin());
    painter.scale(style.size / fontPixelSize, style.size / fontPixelSize);
    Lines lines(value, style);
    painter.setPen(toQt(style.colour));
    lines.layout.draw(&painter, {0, 0});
  }
};

TextContent* textContentOf(const Object& object) {
  return object.node() ? dynamic_cast<TextContent*>(object.node()->content.get()) : nullptr;
}

template <class Change>
const Text& change(const Text& text, Change change) {
  if (auto* content = textContentOf(text); content && text.exists()) {
    change(*content);
    content->changed();
    text.size(0, 0);
  }
  return text;
}

}  // namespace

TextSize measure(std::string_view value, const TextStyle& style) {
  if (value.empty() || style.size <= 0) return {};
  Lines lines(value, style);
  double unit = style.size / fontPixelSize;
  return {style.width > 0 ? style.width : lines.width * unit,
          lines.layout.lineCount() * lineHeight * style.size};
}

TextStyle shrinkToFit(std::string_view value, TextStyle style, double height) {
  constexpr double minSize = 8;
  while (style.size > minSize && measure(value, style).height > height) --style.size;
  return style;
}

std::string lowerCase(std::string_view text) {
  return QString::fromUtf8(text.data(), qsizetype(text.size())).toLower().toStdString();
}

const std::string& Text::text() const {
  static const std::string none;
  auto* content = textContentOf(*this);
  return content ? content->value : none;
}
const Text& Text::text(std::string value) const {
  if (value == text()) return *this;
  return change(*this, [&](TextContent& content) { content.value = std::move(value); });
}
const Text& Text::colour(Colour colour) const {
  return change(*this, [&](TextContent& content) { content.style.colour = colour; });
}
const Text& Text::textSize(double size) const {
  return change(*this, [&](TextContent& content) { content.style.size = size; });
}

Text text(std::string value, TextStyle style) {
  auto content = std::make_unique<TextContent>(std::move(value), style);
  TextSize size = content->size;
  return createNode(std::move(content), size.width, size.height);
}

}  // namespace engine
