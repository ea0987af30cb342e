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

// Qt's fonts and fields need its application object. The window makes one; where there is none, no display is
// needed.
void needQt() {
  if (QCoreApplication::instance()) return;
  static char name[] = "storymint", option[] = "-platform", value[] = "offscreen";
  static char* words[] = {name, option, value, nullptr};
  static int count = 3;
  new QApplication(count, words);
}

// Qt warns once for every font that lacks a script, though the next one has it.
void hushWarnings() {
  static std::atomic<QtMessageHandler> others = nullptr;  // another thread may warn before it is known
  others = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
    const QtMessageHandler next = others;
    if (next && !text.contains("OpenType support missing")) next(type, context, text);
  });
}

QFont load(bool bold) {
  needQt();
  QFont font;
  font.setFamilies({"Andika", "Noto Sans", "Noto Sans Arabic", "Noto Sans Hebrew", "Noto Sans CJK SC",
                    "Noto Color Emoji"});
  font.setPixelSize(letterHeight);
  font.setBold(bold);
  font.setHintingPreference(QFont::PreferNoHinting);
  font.setStyleStrategy(QFont::NoSubpixelAntialias);
  // Too little to see, but it keeps "f" and "i" two letters.
  font.setLetterSpacing(QFont::AbsoluteSpacing, 1.0 / 64);
  if (QString found = QFontInfo(font).family(); !bold && found != "Andika")
    print("The font Andika is missing: texts are shown in " + found.toStdString());
  return font;
}

}  // namespace

QFont letterFont(bool bold) {
  static const QFont regular = [] {
    hushWarnings();
    return load(false);
  }();
  static const QFont thick = load(true);
  return bold ? thick : regular;
}

Source::Sharpness Lettering::offered(Sharpness wished) const {
  constexpr double most = longestSide - 1;  // `dx` may need one
  wished.x = std::min(wished.x, most / width);
  wished.y = std::min(wished.y, most / height);
  return wished;
}

Pixels Lettering::pixels(Sharpness sharpness) {
  Pixels pixels;
  pixels.width = int(std::ceil(width * sharpness.x + sharpness.dx));
  pixels.height = int(std::ceil(height * sharpness.y + sharpness.dy));
  pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
  QImage image(reinterpret_cast<uchar*>(pixels.rgba.data()), pixels.width, pixels.height, pixels.width * 4,
               QImage::Format_RGBA8888_Premultiplied);
  QPainter painter(&image);
  painter.translate(sharpness.dx, sharpness.dy);
  painter.scale(sharpness.x, sharpness.y);
  draw(painter);
  return pixels;
}

}  // namespace engine
