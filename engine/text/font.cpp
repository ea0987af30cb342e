#include "engine/text/font.h"

#include <QApplication>
#include <QFontInfo>
#include <QPainter>
#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/base/base.h"

namespace engine {
namespace {

// Fonts and text fields need Qt's application object. If no window has created one, creates one that works
// without a display.
void ensureQt() {
  if (QCoreApplication::instance()) return;
  static char name[] = "storymint", option[] = "-platform", value[] = "offscreen";
  static char* words[] = {name, option, value, nullptr};
  static int count = 3;
  new QApplication(count, words);
}

// Qt warns about each font that lacks a script, such as Arabic. This does no harm, since Qt takes the letters
// from another font. So these warnings are not logged.
void filterWarnings() {
  // Atomic, because another thread may log a warning while this is being set.
  static std::atomic<QtMessageHandler> earlier = nullptr;
  earlier =
      qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
        const QtMessageHandler next = earlier;
        if (next && !text.contains("OpenType support missing")) next(type, context, text);
      });
}

QFont load(bool bold) {
  ensureQt();
  QFont font;
  font.setFamilies({"Andika", "Noto Sans", "Noto Sans Arabic", "Noto Sans Hebrew", "Noto Sans CJK SC",
                    "Noto Color Emoji"});
  font.setPixelSize(fontPixelSize);
  font.setBold(bold);
  font.setHintingPreference(QFont::PreferNoHinting);
  font.setStyleStrategy(QFont::NoSubpixelAntialias);
  // Any letter spacing prevents ligatures, which would join letters such as "f" and "i" into one shape. This
  // spacing is too small to see.
  font.setLetterSpacing(QFont::AbsoluteSpacing, 1.0 / 64);
  if (QString found = QFontInfo(font).family(); !bold && found != "Andika")
    print("The font Andika is missing: texts are shown in " + found.toStdString());
  return font;
}

}  // namespace

QFont letterFont(bool bold) {
  static const QFont regular = [] {
    filterWarnings();
    return load(false);
  }();
  static const QFont thick = load(true);
  return bold ? thick : regular;
}

Source::Resolution QtSource::supported(Resolution wished) const {
  // `pixels` shifts the drawing by up to one pixel (`dx`, `dy`), which can make the picture one pixel larger.
  constexpr double limit = longestSide - 1;
  wished.x = std::min(wished.x, limit / width);
  wished.y = std::min(wished.y, limit / height);
  return wished;
}

Pixels QtSource::pixels(Resolution resolution) {
  Pixels pixels;
  pixels.width = int(std::ceil(width * resolution.x + resolution.dx));
  pixels.height = int(std::ceil(height * resolution.y + resolution.dy));
  pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
  QImage image(reinterpret_cast<uchar*>(pixels.rgba.data()), pixels.width, pixels.height, pixels.width * 4,
               QImage::Format_RGBA8888_Premultiplied);
  QPainter painter(&image);
  painter.translate(resolution.dx, resolution.dy);
  painter.scale(resolution.x, resolution.y);
  draw(painter);
  return pixels;
}

}  // namespace engine
