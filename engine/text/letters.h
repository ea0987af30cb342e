// The letters that texts and fields are set in. With Qt: for the engine's own folders only.
#pragma once

#include <QColor>
#include <QFont>
#include <functional>

#include "engine/stage/painter.h"

class QPainter;

namespace engine {

// The app's font at one height for all sizes: whoever paints scales it. So a text is as wide at every zoom,
// and a letter as wide wherever it stands.
inline constexpr int letterHeight = 100;
QFont letters(bool bold = false);

inline constexpr double lineHeight = 1.2;  // in sizes

inline QColor toQt(Colour colour) {
  return QColor::fromRgbF(float(colour.r), float(colour.g), float(colour.b), float(colour.a));
}

// The pixels of a source that `draw` paints in the source's own units.
Pixels drawn(const Source& source, Source::Sharpness sharpness, const std::function<void(QPainter&)>& draw);

}  // namespace engine
