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

// Only what is to be seen: a photo's file also tells the place, the time and the camera.
Bytes packed(const QImage& picture, bool asPng) {
  QImage paper(picture.size(), asPng ? QImage::Format_ARGB32 : QImage::Format_RGB32);
  paper.fill(asPng ? Qt::transparent : Qt::white);
  QPainter(&paper).drawImage(0, 0, picture);
  QBuffer buffer;
  paper.save(&buffer, asPng ? "PNG" : "JPEG", 90);
  return buffer.data().toStdString();
}

Photo keep(const Bytes& file, const Path& into, int largestSide) {
  QImage picture = upright(file, largestSide);
  if (picture.isNull()) {
    print("That is no picture that can be read.");
    return Photo::failed;
  }
  return writeFile(into, packed(picture, into.name.ends_with(".png"))) ? Photo::taken : Photo::failed;
}

void ask(const PhotoSource& source, const Path& into, std::function<void(Photo)> done, int largestSide) {
  if (!source) return post([=] { done(Photo::failed); });
  source([=](std::optional<Bytes> file) {
    if (!file) return post([=] { done(Photo::cancelled); });
    beside([=, file = std::move(*file)] { return keep(file, into, largestSide); }, done);
  });
}

}  // namespace

// A drawing of two colours needs all of them first: made smaller as it is, it turns into noise.
QImage readUpright(QImageReader& reader, QSize size) {
  reader.setAutoTransform(true);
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

void takePhoto(const Path& into, std::function<void(Photo)> done, int largestSide) {
  ask(hasCamera() ? sources().camera : nullptr, into, std::move(done), largestSide);
}
void choosePhoto(const Path& into, std::function<void(Photo)> done, int largestSide) {
  ask(sources().library, into, std::move(done), largestSide);
}

}  // namespace engine
