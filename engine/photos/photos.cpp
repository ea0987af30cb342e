#include "engine/photos/photos.h"

#include <QBuffer>
#include <QColorSpace>
#include <QPainter>

#include "engine/base/events.h"
#include "engine/photos/reading.h"

namespace engine {
namespace {

PhotoSources& sources() {
  static PhotoSources all;
  return all;
}

QImage upright(const Bytes& file, int largestSide) {
  QByteArray bytes = QByteArray::fromRawData(file.data(), qsizetype(file.size()));
  QBuffer buffer(&bytes);
  QImageReader reader(&buffer);
  QSize size = reader.size();
  if (std::max(size.width(), size.height()) > largestSide)
    size.scale(largestSide, largestSide, Qt::KeepAspectRatio);
  QImage picture = readUpright(reader, size);
  if (picture.colorSpace().isValid()) picture.convertToColorSpace(QColorSpace::SRgb);
  return picture;
}

// Encodes the picture again, without the metadata of a photo's file: the place, the time and the camera.
Bytes encode(const QImage& picture, bool asPng) {
  QImage paper(picture.size(), asPng ? QImage::Format_ARGB32 : QImage::Format_RGB32);
  paper.fill(asPng ? Qt::transparent : Qt::white);
  QPainter(&paper).drawImage(0, 0, picture);
  QBuffer buffer;
  paper.save(&buffer, asPng ? "PNG" : "JPEG", 90);
  return buffer.data().toStdString();
}

PhotoResult store(const Bytes& file, const Path& into, int largestSide) {
  QImage picture = upright(file, largestSide);
  if (picture.isNull()) {
    print("This picture can't be read.");
    return PhotoResult::failed;
  }
  return writeFile(into, encode(picture, into.name.ends_with(".png"))) ? PhotoResult::taken
                                                                       : PhotoResult::failed;
}

void request(const PhotoSource& source, const Path& into, std::function<void(PhotoResult)> done,
             int largestSide) {
  if (!source) return post([=] { done(PhotoResult::failed); });
  source([=](std::optional<Bytes> file) {
    if (!file) return post([=] { done(PhotoResult::cancelled); });
    inBackground([=, file = std::move(*file)] { return store(file, into, largestSide); }, done);
  });
}

}  // namespace

QImage readUpright(QImageReader& reader, QSize size) {
  reader.setAutoTransform(true);
  // A 1-bit picture is converted to full colour before it is scaled. Otherwise it would turn into noise.
  const auto format = reader.imageFormat();
  if (format == QImage::Format_Mono || format == QImage::Format_MonoLSB)
    return reader.read()
        .convertToFormat(QImage::Format_ARGB32)
        .scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
  if (size != reader.size()) reader.setScaledSize(size);
  return reader.read();
}

void setPhotoSources(PhotoSources all) { sources() = std::move(all); }

bool hasCamera() { return sources().camera && (!sources().cameraIsThere || sources().cameraIsThere()); }
bool hasPictureLibrary() { return bool(sources().library); }

void takePhoto(const Path& into, std::function<void(PhotoResult)> done, int largestSide) {
  request(hasCamera() ? sources().camera : nullptr, into, std::move(done), largestSide);
}
void choosePhoto(const Path& into, std::function<void(PhotoResult)> done, int largestSide) {
  request(sources().library, into, std::move(done), largestSide);
}

}  // namespace engine
