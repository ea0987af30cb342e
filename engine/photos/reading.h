// Reads a picture file at a given size.
#pragma once

#include <QImageReader>

namespace engine {

QImage readUpright(QImageReader& reader, QSize size);  // `size`: before the picture is turned upright

}  // namespace engine
