// Reads a picture file at a given size.
#pragma once

#include <QImageReader>

namespace engine {

// Cameras may store a photo lying on its side. This function turns it upright. `size` is the wanted size,
// measured before the turn.
QImage readUpright(QImageReader& reader, QSize size);

}  // namespace engine
