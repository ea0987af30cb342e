// The font of texts and fields. Uses Qt, so it is for the engine's own folders only.
#pragma once

#include <QColor>
#include <QFont>

#include "engine/stage/painter.h"

class QPainter;

namespace engine {

// The app's font has one fixed size and is scaled when it is painted. So texts have the same width at every
// zoom, and letters the same width at every position.
inline constexpr int fontPixelSize = 100;
QFont letterFont(bool bold = false);

inline constexpr double lineHeight = 1.2;  // times the text size

inline QColor toQt(Colour colour) {
  return QColor::fromRgbF(float(colour.r), float(colour.g), float(colour.b), float(colour.a));
}

// A source that is painted with Qt, in any resolution.
class QtSource : public Source {
 public:
  Resolution supported(Resolution wished) const override;
  Pixels pixels(Resolution resolution) override;
  virtual void draw(QPainter& painter) = 0;  // into the area from (0, 0) to (width, height)
};

}  // namespace engine
