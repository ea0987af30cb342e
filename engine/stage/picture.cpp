// Picture files: read whole and checked at once, decoded when they are painted.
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

// What a small file may claim to hold is not believed: more than any camera takes would fill the memory. A
// JPEG is decoded at the size in which it is shown, a PNG always whole.
constexpr double mostPixels = 100e6, mostPngPixels = 32e6;

struct File {
  Bytes bytes;
  static constexpr const char* png = "png";
  const char* kind = nullptr;  // as Qt calls it
  int width = 0, height = 0;
  bool isTurned = false;  // the camera lay on its side

  explicit File(Bytes content) : bytes(std::move(content)) {
    if (readPng())
      kind = png;
    else if (readJpeg())
      kind = "jpeg";
    if (isTurned) std::swap(width, height);
    double most = kind == png ? mostPngPixels : mostPixels;
    if (width <= 0 || height <= 0 || double(width) * height > most) kind = nullptr;
  }

  std::uint32_t number(std::size_t at, int length, bool lowFirst = false) const {
    std::uint32_t value = 0;
    if (at + length > bytes.size()) return 0;
    for (int i = 0; i < length; ++i)
      value = value << 8 | std::uint8_t(bytes[at + (lowFirst ? length - 1 - i : i)]);
    return value;
  }

  // Every chunk has to be there whole, down to the last.
  bool readPng() {
    constexpr std::string_view start = "\x89PNG\r\n\x1a\n";
    if (!bytes.starts_with(start)) return false;
    width = int(number(16, 4));
    height = int(number(20, 4));
    for (std::size_t at = start.size(); at + 12 <= bytes.size();) {
      std::size_t length = number(at, 4);
      if (length > bytes.size() - at - 12) return false;
      auto* chunk = reinterpret_cast<const Bytef*>(bytes.data() + at + 4);
      if (crc32(0, chunk, uInt(length + 4)) != number(at + 8 + length, 4)) return false;
      if (std::memcmp(chunk, "IEND", 4) == 0) return true;
      at += length + 12;
    }
    return false;
  }

  // From marker to marker, down to the one that ends the picture.
  bool readJpeg() {
    if (!bytes.starts_with("\xff\xd8\xff")) return false;
    constexpr std::uint32_t filling = 0xff, end = 0xd9, exif = 0xe1, data = 0xda;
    auto tellsSize = [](std::uint32_t marker) {
      return marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
    };
    for (std::size_t at = 2; at + 2 <= bytes.size();) {
      if (number(at, 1) != 0xff) return false;
      std::uint32_t marker = number(at + 1, 1);
      if (marker == filling) {
        ++at;
        continue;
      }
      if (marker == end) return width > 0;
      std::size_t length = number(at + 2, 2);
      if (length < 2 || at + 2 + length > bytes.size()) return false;
      if (tellsSize(marker)) {
        height = int(number(at + 5, 2));
        width = int(number(at + 7, 2));
      }
      if (marker == exif) isTurned = isTurned || liesOnItsSide(at + 4, length - 2);
      at += 2 + length;
      if (marker == data)  // in which FF 00 and FF D0 to FF D7 are no markers
        for (; at < bytes.size(); at += 2) {
          at = std::min(bytes.find('\xff', at), bytes.size());
          std::uint32_t next = number(at + 1, 1);
          if (at + 1 < bytes.size() && next != 0 && (next < 0xd0 || next > 0xd7)) break;
        }
    }
    return false;
  }

  bool liesOnItsSide(std::size_t exif, std::size_t length) {
    constexpr std::uint32_t orientation = 0x112;
    if (length < 14 || bytes.compare(exif, 6, "Exif\0\0"s) != 0) return false;
    std::size_t start = exif + 6;
    bool lowFirst = bytes[start] == 'I';
    std::size_t list = start + number(start + 4, 4, lowFirst);
    std::uint32_t count = number(list, 2, lowFirst);
    for (std::uint32_t i = 0; i < count; ++i)
      if (std::size_t entry = list + 2 + i * 12; number(entry, 2, lowFirst) == orientation)
        return number(entry + 8, 2, lowFirst) >= 5;  // the ways in which width and height change places
    return false;
  }

  Pixels pixels(int wide, int high) const {
    QByteArray raw = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&raw);
    [[maybe_unused]] static const bool isAllowed = [] {  // once: several threads decode
      QImageReader::setAllocationLimit(int(mostPixels * 8 / 1e6));
      return true;
    }();
    QImageReader reader(&buffer, kind);
    reader.setAutoTransform(true);
    if (wide != width || high != height)
      reader.setScaledSize(isTurned ? QSize(high, wide) : QSize(wide, high));
    QImage image = reader.read().convertToFormat(QImage::Format_RGBA8888_Premultiplied);
    Pixels pixels{image.width(), image.height(), {}};
    pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
    for (int y = 0; y < pixels.height; ++y)
      std::memcpy(&pixels.rgba[std::size_t(y) * pixels.width], image.constScanLine(y),
                  std::size_t(pixels.width) * 4);
    return pixels;
  }
};

// What decodes beside, until it is painted.
struct Decoding {
  Source::Sharpness sharpness;
  std::future<Pixels> pixels;
};

class Picture : public Source, public std::enable_shared_from_this<Picture> {
 public:
  Picture(std::string name, File file) : name_(std::move(name)), file_(std::move(file)) {
    width = file_.width;
    height = file_.height;
  }

  // What a photo keeps too much of is left out when it is decoded: a half, a quarter or an eighth is enough
  // for one that is shown small.
  Sharpness offered(Sharpness wished) const override {
    double wish = std::max(wished.x, wished.y);
    if (wish > 1.05 && twice_) return fitting(twice_->width, twice_->height);
    int part = 1;
    while (part < 8 && wish * part * 2 <= 1 && width * height > part * part * smallest) part *= 2;
    return fitting(width / part, height / part);
  }

  bool ready(Sharpness offered) override {
    if (!decoding_ || decoding_->sharpness != offered) {
      auto promise = std::make_shared<std::promise<Pixels>>();
      decoding_ = {offered, promise->get_future()};
      beside([self = shared_from_this(), offered, promise] { promise->set_value(self->decoded(offered)); },
             [] {});
    }
    return decoding_->pixels.wait_for(0s) == std::future_status::ready;
  }

  Pixels pixels(Sharpness offered) override {
    auto begun = std::exchange(decoding_, std::nullopt);
    Pixels pixels = begun && begun->sharpness == offered ? begun->pixels.get() : decoded(offered);
    if (pixels.rgba.empty()) print("Damaged picture: " + name_);
    return pixels;
  }

  void sharper(File file) {
    if (file.kind && file.width > file_.width) twice_ = std::move(file);
  }
  bool isFrom(const Bytes& bytes) const { return bytes == file_.bytes; }

 private:
  Sharpness fitting(double wide, double high) const {
    const double part = std::max(1.0, std::max(wide, high) / longestSide);
    return {std::ceil(wide / part) / width, std::ceil(high / part) / height, 0, 0};
  }
  Pixels decoded(Sharpness offered) const {
    const File& file = offered.x > 1 ? *twice_ : file_;
    return file.pixels(int(std::lround(offered.x * width)), int(std::lround(offered.y * height)));
  }

  static constexpr double smallest = 256 * 256;  // units; below, all sizes are painted from one copy
  std::string name_;
  File file_;
  std::optional<File> twice_;
  std::optional<Decoding> decoding_;
};

// What tells one state of a file from another, whatever its name.
using State = std::array<std::int64_t, 5>;
std::optional<State> stateOf(const std::optional<std::string>& file) {
  struct stat info;
  if (!file || stat(file->c_str(), &info) != 0) return {};
  return State{std::int64_t(info.st_dev), std::int64_t(info.st_ino), info.st_size, info.st_mtim.tv_sec,
               info.st_mtim.tv_nsec};
}

Path twiceAsLarge(const Path& file) {
  std::size_t dot = file.name.rfind('.');
  if (dot == std::string::npos || file.name.find('/', dot) != std::string::npos) return {};
  return {file.base, file.name.substr(0, dot) + "@2x" + file.name.substr(dot)};
}

}  // namespace

std::shared_ptr<Source> pictureSource(const Path& file) {
  static std::map<std::pair<State, State>, std::weak_ptr<Picture>> known;
  Path twice = twiceAsLarge(file);
  auto state = stateOf(onDisk(file)), twiceState = stateOf(onDisk(twice));
  std::weak_ptr<Picture>* shared = nullptr;
  if (state) {
    shared = &known[{*state, twiceState.value_or(State{})}];
    // Within a moment a file can change without its times telling.
    bool settled = std::time(nullptr) > (*state)[3] + 1;
    if (auto same = shared->lock(); same && settled) return same;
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
  if (twiceState)
    if (auto more = readFile(twice)) source->sharper(File(std::move(*more)));
  if (shared) *shared = source;
  if (known.size() > 1000) std::erase_if(known, [](auto& entry) { return entry.second.expired(); });
  return source;
}

Prepared preparePicture(const Path& file, bool sharper) {
  auto source = pictureSource(file);
  if (!source || (!sharper && source->kept)) return source;
  const double fit = std::min(1., canvasWidth / std::max(source->width, source->height));  // of a photo
  const double wish = sharper ? 2 * fit : fit;
  source->ready(source->offered({wish, wish}));
  return source;
}

}  // namespace engine
