// Picture files. They are read and checked at once, but decoded only when they are painted or preloaded.
#include <sys/stat.h>
#include <zlib.h>

#include <QBuffer>
#include <QImageReader>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <future>
#include <map>

#include "engine/base/events.h"
#include "engine/stage/node.h"

namespace engine {
namespace {

// Even a small file can claim a size that would fill the memory, so very large pictures are refused. The
// limit for PNG is lower because a PNG is always decoded in full size, while a JPEG can be decoded at a
// reduced size.
constexpr double maxPixels = 100e6, maxPngPixels = 32e6;

struct File {
  Bytes bytes;
  static constexpr const char* png = "png";
  const char* kind = nullptr;  // Qt's name of the format; null: not a valid picture
  int width = 0, height = 0;
  bool isRotated = false;  // by 90 degrees, according to its Exif data

  explicit File(Bytes content) : bytes(std::move(content)) {
    if (readPng())
      kind = png;
    else if (readJpeg())
      kind = "jpeg";
    double limit = kind == png ? maxPngPixels : maxPixels;
    if (width <= 0 || height <= 0 || double(width) * height > limit) kind = nullptr;
  }

  std::uint32_t number(std::size_t offset, int length) const {
    std::uint32_t value = 0;
    if (offset + length > bytes.size()) return 0;
    for (int i = 0; i < length; ++i) value = value << 8 | std::uint8_t(bytes[offset + i]);
    return value;
  }

  // Checks that every chunk is complete and undamaged, up to the last one.
  bool readPng() {
    constexpr std::string_view start = "\x89PNG\r\n\x1a\n";
    if (!bytes.starts_with(start)) return false;
    width = int(number(16, 4));
    height = int(number(20, 4));
    for (std::size_t offset = start.size(); offset + 12 <= bytes.size();) {
      std::size_t length = number(offset, 4);
      if (length > bytes.size() - offset - 12) return false;
      auto* chunk = reinterpret_cast<const Bytef*>(bytes.data() + offset + 4);
      if (crc32(0, chunk, uInt(length + 4)) != number(offset + 8 + length, 4)) return false;
      if (std::memcmp(chunk, "IEND", 4) == 0) return true;
      offset += length + 12;
    }
    return false;
  }

  // Checks the segments one by one, up to the end-of-image marker.
  bool readJpeg() {
    if (!bytes.starts_with("\xff\xd8\xff")) return false;
    constexpr std::uint32_t padding = 0xff, endOfImage = 0xd9, startOfScan = 0xda;
    for (std::size_t offset = 2; offset + 2 <= bytes.size();) {
      if (number(offset, 1) != 0xff) return false;
      std::uint32_t marker = number(offset + 1, 1);
      if (marker == padding) {
        ++offset;
        continue;
      }
      if (marker == endOfImage) return readJpegSize();
      std::size_t length = number(offset + 2, 2);
      if (length < 2 || offset + 2 + length > bytes.size()) return false;
      offset += 2 + length;
      // Skips the scan's data. The data can contain FF 00 and FF D0 to FF D7, and any other FF ends it.
      if (marker == startOfScan)
        for (; offset < bytes.size(); offset += 2) {
          offset = std::min(bytes.find('\xff', offset), bytes.size());
          std::uint32_t next = number(offset + 1, 1);
          if (offset + 1 < bytes.size() && next != 0 && (next < 0xd0 || next > 0xd7)) break;
        }
    }
    return false;
  }

  bool readJpegSize() {
    QByteArray raw = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&raw);
    QImageReader reader(&buffer, "jpeg");
    isRotated = reader.transformation() & QImageIOHandler::TransformationRotate90;
    const QSize size = isRotated ? reader.size().transposed() : reader.size();
    width = size.width();
    height = size.height();
    return size.isValid();
  }

  Pixels pixels(int wide, int high) const {
    QByteArray raw = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&raw);
    // Several threads decode pictures at the same time, but Qt has only one limit for all of them. So only
    // the first thread sets it.
    [[maybe_unused]] static const bool isAllowed = [] {
      QImageReader::setAllocationLimit(int(maxPixels * 8 / 1e6));
      return true;
    }();
    QImageReader reader(&buffer, kind);
    reader.setAutoTransform(true);
    if (wide != width || high != height)
      reader.setScaledSize(isRotated ? QSize(high, wide) : QSize(wide, high));
    QImage image = reader.read().convertToFormat(QImage::Format_RGBA8888_Premultiplied);
    Pixels pixels{image.width(), image.height(), {}};
    pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
    for (int y = 0; y < pixels.height; ++y)
      std::memcpy(&pixels.rgba[std::size_t(y) * pixels.width], image.constScanLine(y),
                  std::size_t(pixels.width) * 4);
    return pixels;
  }
};

// A picture that is being decoded in the background.
struct Decoding {
  Source::Resolution resolution;
  std::future<Pixels> pixels;
};

class Picture : public Source, public std::enable_shared_from_this<Picture> {
 public:
  Picture(std::string name, File file) : name_(std::move(name)), file_(std::move(file)) {
    width = file_.width;
    height = file_.height;
  }

  // A large picture that is shown small is decoded at a half, a quarter or an eighth of its size.
  Resolution supported(Resolution wished) const override {
    double wish = std::max(wished.x, wished.y);
    if (wish > 1.05 && file2x_) return resolutionFor(file2x_->width, file2x_->height);
    int divisor = 1;
    while (divisor < 8 && wish * divisor * 2 <= 1 && width * height > divisor * divisor * minReducible)
      divisor *= 2;
    return resolutionFor(width / divisor, height / divisor);
  }

  bool ready(Resolution resolution) override {
    const auto isDone = [&] { return decoding_->pixels.wait_for(0s) == std::future_status::ready; };
    // If a picture is shown in several sizes, each frame can ask for several resolutions. They are decoded
    // one after the other: if each request replaced the one before, none would ever be completed.
    if (!decoding_ || (decoding_->resolution != resolution && isDone())) {
      auto promise = std::make_shared<std::promise<Pixels>>();
      decoding_ = {resolution, promise->get_future()};
      inBackground(
          [self = shared_from_this(), resolution, promise] { promise->set_value(self->decoded(resolution)); },
          [] {});
    }
    return decoding_->resolution == resolution && isDone();
  }

  Pixels pixels(Resolution resolution) override {
    auto begun = std::exchange(decoding_, std::nullopt);
    Pixels pixels = begun && begun->resolution == resolution ? begun->pixels.get() : decoded(resolution);
    if (pixels.rgba.empty()) print("Damaged picture: " + name_);
    return pixels;
  }

  void set2x(File file) {
    if (file.kind && file.width > file_.width) file2x_ = std::move(file);
  }
  bool isFrom(const Bytes& bytes) const { return bytes == file_.bytes; }

 private:
  Resolution resolutionFor(double wide, double high) const {
    const double divisor = std::max(1.0, std::max(wide, high) / longestSide);
    return {std::ceil(wide / divisor) / width, std::ceil(high / divisor) / height, 0, 0};
  }
  Pixels decoded(Resolution resolution) const {
    const File& file = resolution.x > 1 ? *file2x_ : file_;
    return file.pixels(int(std::lround(resolution.x * width)), int(std::lround(resolution.y * height)));
  }

  static constexpr double minReducible = 256 * 256;  // square units; smaller pictures aren't reduced
  std::string name_;
  File file_;
  std::optional<File> file2x_;
  std::optional<Decoding> decoding_;
};

// Identifies a version of a file independently of its name: device, inode, size and modification time.
using FileVersion = std::array<std::int64_t, 5>;
std::optional<FileVersion> versionOf(const std::optional<std::string>& file) {
  struct stat info;
  if (!file || stat(file->c_str(), &info) != 0) return {};
  return FileVersion{std::int64_t(info.st_dev), std::int64_t(info.st_ino), info.st_size, info.st_mtim.tv_sec,
                     info.st_mtim.tv_nsec};
}

// Returns the path of the same picture in double resolution: "fox@2x.png" for "fox.png".
Path path2xOf(const Path& file) {
  std::size_t dot = file.name.rfind('.');
  if (dot == std::string::npos || file.name.find('/', dot) != std::string::npos) return {};
  return {file.base, file.name.substr(0, dot) + "@2x" + file.name.substr(dot)};
}

}  // namespace

std::shared_ptr<Source> pictureSource(const Path& file) {
  static std::map<std::pair<FileVersion, FileVersion>, std::weak_ptr<Picture>> cache;
  Path path2x = path2xOf(file);
  auto version = versionOf(fullPath(file)), version2x = versionOf(fullPath(path2x));
  std::weak_ptr<Picture>* shared = nullptr;
  if (version) {
    shared = &cache[{*version, version2x.value_or(FileVersion{})}];
    // A file can change twice within the precision of its modification time, so the content of a recently
    // changed one is compared below.
    bool isSettled = std::time(nullptr) > (*version)[3] + 1;
    if (auto same = shared->lock(); same && isSettled) return same;
  }

  auto bytes = readFile(file);
  if (!bytes) return nullptr;
  if (auto same = shared ? shared->lock() : nullptr; same && same->isFrom(*bytes)) return same;
  File content(std::move(*bytes));
  if (!content.kind) {
    print("Not a picture, or a damaged one: " + file.name);
    return nullptr;
  }
  auto source = std::make_shared<Picture>(file.name, std::move(content));
  if (version2x)
    if (auto more = readFile(path2x)) source->set2x(File(std::move(*more)));
  if (shared) *shared = source;
  if (cache.size() > 1000) std::erase_if(cache, [](auto& entry) { return entry.second.expired(); });
  return source;
}

PreloadedPicture preloadPicture(const Path& file, bool isEnlarged) {
  auto source = pictureSource(file);
  if (!source || (!isEnlarged && source->cachedTexture)) return source;
  // The scale at which the picture is usually shown: large ones are scaled down to the canvas.
  const double fit = std::min({1., canvasWidth / source->width, canvasHeight / source->height});
  const double wish = (isEnlarged ? 2 : 1) * fit * pixelsPerUnit;
  source->ready(source->supported({wish, wish}));
  return source;
}

}  // namespace engine
