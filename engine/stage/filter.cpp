// Filters for pictures. `Filtered` is a source of pixels that changes the pixels of another source.
#include <algorithm>
#include <cmath>

#include "engine/stage/node.h"

namespace engine {
namespace {

// Returns the red, green, blue or alpha value of a pixel, for a `c` of 0, 1, 2 or 3.
int channel(std::uint32_t pixel, int c) { return int(pixel >> 8 * c & 255); }

// Changes the colours of all pixels. `colour` returns a channel's new value; alpha is unchanged.
template <class Change>
Pixels mapColours(const Pixels& from, Change colour) {
  Pixels to{from.width, from.height, std::vector<std::uint32_t>(from.rgba.size())};
  for (int y = 0; y < from.height; ++y)
    for (int x = 0; x < from.width; ++x) {
      int alpha = channel(from.rgba[std::size_t(y) * from.width + x], 3);
      std::uint32_t pixel = std::uint32_t(alpha) << 24;
      for (int c = 0; c < 3; ++c)
        pixel |= std::uint32_t(std::clamp(colour(x, y, c, alpha), 0.0, double(alpha)) + 0.5) << 8 * c;
      to.rgba[std::size_t(y) * from.width + x] = pixel;
    }
  return to;
}

// Replaces each of `count` pixels, which are `step` apart, by the mean of 2 x radius + 1 pixels.
void boxBlur(std::uint32_t* pixels, int count, std::size_t step, int radius,
             std::vector<std::uint32_t>& row) {
  row.resize(std::size_t(count));
  for (int i = 0; i < count; ++i) row[std::size_t(i)] = pixels[std::size_t(i) * step];
  auto at = [&](int i) { return row[std::size_t(std::clamp(i, 0, count - 1))]; };
  int sum[4] = {};
  for (int i = -radius; i <= radius; ++i)
    for (int c = 0; c < 4; ++c) sum[c] += channel(at(i), c);
  int size = 2 * radius + 1;
  for (int i = 0; i < count; ++i) {
    std::uint32_t pixel = 0;
    for (int c = 0; c < 4; ++c) {
      pixel |= std::uint32_t((sum[c] + size / 2) / size) << 8 * c;
      sum[c] += channel(at(i + radius + 1), c) - channel(at(i - radius), c);
    }
    pixels[std::size_t(i) * step] = pixel;
  }
}

// Three box blurs approximate a Gaussian blur.
Pixels blurred(Pixels pixels, double radiusX, double radiusY) {
  std::vector<std::uint32_t> row;
  auto width = std::size_t(pixels.width);
  for (int times = 0; times < 3; ++times) {
    for (int y = 0; y < pixels.height; ++y)
      boxBlur(&pixels.rgba[std::size_t(y) * width], pixels.width, 1, int(std::lround(radiusX)), row);
    for (std::size_t x = 0; x < width; ++x)
      boxBlur(&pixels.rgba[x], pixels.height, width, int(std::lround(radiusY)), row);
  }
  return pixels;
}

class Filtered : public Source {
 public:
  Filtered(std::shared_ptr<Source> source, Filter filter, double strength)
      : source_(std::move(source)),
        filter_(filter),
        strength_(filter == Filter::edges ? strength : std::max(0.0, strength)) {
    width = source_->width;
    height = source_->height;
  }
  Resolution supported(Resolution wished) const override { return source_->supported(wished); }
  Pixels pixels(Resolution resolution) override {
    Pixels plain = source_->pixels(resolution);
    if (plain.rgba.empty()) return plain;
    auto pixel = [&](int x, int y, int c) {
      x = std::clamp(x, 0, plain.width - 1);
      y = std::clamp(y, 0, plain.height - 1);
      return channel(plain.rgba[std::size_t(y) * plain.width + x], c);
    };
    // `edges` and `emboss` compare the neighbours of a pixel at this distance, in pixels. It grows with the
    // resolution, so that the result looks similar at all resolutions.
    int distance = std::max(1, int(std::lround(resolution.x)));
    switch (filter_) {
      case Filter::none:
        return plain;
      case Filter::blur:
        return blurred(std::move(plain), strength_ * resolution.x / 2, strength_ * resolution.y / 2);
      case Filter::edges:
        return mapColours(plain, [&](int x, int y, int c, int alpha) {
          auto at = [&](int dx, int dy) { return pixel(x + dx * distance, y + dy * distance, c); };
          // The Sobel operator.
          double across = at(1, -1) + 2 * at(1, 0) + at(1, 1) - at(-1, -1) - 2 * at(-1, 0) - at(-1, 1),
                 down = at(-1, 1) + 2 * at(0, 1) + at(1, 1) - at(-1, -1) - 2 * at(0, -1) - at(1, -1);
          // A negative strength gives dark lines on white.
          return (strength_ < 0 ? alpha : 0) + strength_ * std::sqrt(across * across + down * down) / 2;
        });
      case Filter::emboss:
        return mapColours(plain, [&](int x, int y, int c, int alpha) {
          return alpha * 0.85 +
                 5 * strength_ *
                     (pixel(x - distance, y - distance, c) - pixel(x + distance, y + distance, c));
        });
      case Filter::darken:
        return mapColours(plain, [&](int x, int y, int c, int) { return strength_ * pixel(x, y, c); });
    }
    return plain;
  }

 private:
  std::shared_ptr<Source> source_;
  Filter filter_;
  double strength_;
};

}  // namespace

std::shared_ptr<Source> filtered(std::shared_ptr<Source> source, Filter filter, double strength) {
  if (!source) return nullptr;
  return std::make_shared<Filtered>(std::move(source), filter, strength);
}

}  // namespace engine
