// Reads a picture file no larger than it is wanted.
#pragma once

#include <QImageReader>

namespace engine {

QImage readUpright(QImageReader& reader, QSize size);  // `size`: as the picture lies in its file

}  // namespace engine
