// The font that texts and fields are set in. With Qt: for the engine's own folders only.
#pragma once

#include <QColor>
#include <QFont>

#include "engine/stage/painter.h"

class QPainter;

namespace engine {

// The app's font at one height for all sizes: whoever paints scales it. So a text is as wide at every zoom,
// and a letter as wide wherever it stands.
inline constexpr int letterHeight = 100;
QFont letterFont(bool bold = false);

inline constexpr double lineHeight = 1.2;  // in sizes

inline QColor toQt(Colour colour) {
  return QColor::fromRgbF(float(colour.r), float(colour.g), float(colour.b), float(colour.a));
}

// What Qt paints, at any sharpness.
class Lettering : public Source {
 public:
  Sharpness offered(Sharpness wished) const override;
  Pixels pixels(Sharpness sharpness) override;
  virtual void draw(QPainter& painter) = 0;  // in units
};

}  // namespace engine
