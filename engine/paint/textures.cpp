#include "engine/paint/textures.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace engine {
namespace {

// Every pixel the mean of four.
Pixels halved(const Pixels& large) {
  Pixels small{std::max(1, large.width / 2), std::max(1, large.height / 2), {}};
  small.rgba.reserve(std::size_t(small.width) * small.height);
  std::size_t right = large.width > 1, down = large.height > 1 ? std::size_t(large.width) : 0;
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x) {
      const std::uint32_t* four = &large.rgba[std::size_t(y) * 2 * large.width + std::size_t(x) * 2];
      std::uint32_t even = 0x020002, odd = 0x020002;  // two channels at once, with room between them
      for (std::uint32_t pixel : {four[0], four[right], four[down], four[down + right]}) {
        even += pixel & 0xff00ff;
        odd += pixel >> 8 & 0xff00ff;
      }
      small.rgba.push_back((even >> 2 & 0xff00ff) | (odd >> 2 & 0xff00ff) << 8);
    }
  return small;
}

// A row at a time, since that runs many times as fast as one pixel after another.
bool isOpaque(const Pixels& pixels) {
  for (auto row = pixels.rgba.begin(); row != pixels.rgba.end(); row += pixels.width)
    if (std::reduce(row, row + pixels.width, ~0u, std::bit_and()) >> 24 != 255) return false;
  return true;
}

void include(Box& box, double x, double y) {
  box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
}

// What an upright box and one on its corner have in common, each as small as it can be. Painting mixes
// neighbours, so what can be seen reaches half a pixel further.
std::optional<Outline> outlineOf(const Pixels& pixels) {
  constexpr double far = 1e9;
  Box box{far, far, -far, -far}, slanted = box;  // slanted: x + y to the right, y - x down
  for (int y = 0; y < pixels.height; ++y) {
    auto begin = pixels.rgba.begin() + std::ptrdiff_t(y) * pixels.width, end = begin + pixels.width;
    auto first = std::find_if(begin, end, [](std::uint32_t pixel) { return pixel != 0; });
    if (first == end) continue;
    while (!end[-1]) --end;
    for (double x : {double(first - begin) - 0.5, double(end - begin) + 0.5})
      for (double edge : {y - 0.5, y + 1.5}) {
        include(box, x, edge);
        include(slanted, x + edge, edge - x);
      }
  }
  if (box.left > box.right) return {};
  Outline outline{{{slanted.left - box.top, box.top},
                   {box.top - slanted.top, box.top},
                   {box.right, box.right + slanted.top},
                   {box.right, slanted.right - box.right},
                   {slanted.right - box.bottom, box.bottom},
                   {box.bottom - slanted.bottom, box.bottom},
                   {box.left, box.left + slanted.bottom},
                   {box.left, slanted.left - box.left}}};
  for (auto& [x, y] : outline) x /= pixels.width, y /= pixels.height;
  return outline;
}

}  // namespace

bool isStraight(const Matrix& m) {
  constexpr double nothing = 1e-9;
  return (std::abs(m.b) < nothing && std::abs(m.c) < nothing) ||
         (std::abs(m.a) < nothing && std::abs(m.d) < nothing);
}

void Textures::beginFrame() {
  clearAway();
  bound_.reset();
  ++frame_;
  hasSofter_ = false;
  shrunk_ = 0;
}

void Textures::clearAway() {
  glDeleteTextures(int(unused_->size()), unused_->data());
  unused_->clear();
}

void Textures::bind(unsigned id) {
  glActiveTexture(GL_TEXTURE0);  // masks have units of their own
  if (bound_ != id) glBindTexture(GL_TEXTURE_2D, id);
  bound_ = id;
}

unsigned Textures::upload(const Pixels& pixels) {
  unsigned id = 0;
  glGenTextures(1, &id);
  bind(id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               pixels.rgba.empty() ? nullptr : pixels.rgba.data());
  return id;
}

Texture* Textures::keptOf(const Source& source) const {
  auto kept = static_cast<Texture*>(source.kept.get());
  return kept && kept->unused == unused_ ? kept : nullptr;
}

Texture* Textures::make(Source& source, Source::Sharpness sharpness) {
  auto texture = std::make_shared<Texture>();
  texture->unused = unused_;
  texture->made = sharpness;
  Pixels pixels = source.pixels(sharpness);
  int w = texture->width = pixels.width, h = texture->height = pixels.height;
  if (w > 0 && h > 0) {
    auto alpha = [&](int x, int y) { return pixels.rgba[std::size_t(y) * w + x] >> 24; };
    texture->opaque = isOpaque(pixels);
    for (int x = 0; x < w; ++x) texture->clearEdges = texture->clearEdges && !alpha(x, 0) && !alpha(x, h - 1);
    for (int y = 0; y < h; ++y) texture->clearEdges = texture->clearEdges && !alpha(0, y) && !alpha(w - 1, y);
    if (texture->clearEdges) texture->outline = outlineOf(pixels);
    texture->id = upload(pixels);
  }
  source.kept = texture;
  return texture.get();
}

Texture& Textures::of(Source& source, const Matrix& toPixels, bool isStill) {
  Source::Sharpness wish{std::hypot(toPixels.a, toPixels.b), std::hypot(toPixels.c, toPixels.d), 0, 0};
  if (isStraight(toPixels) && toPixels.a > 0 && toPixels.d > 0) {
    wish.dx = toPixels.tx - std::floor(toPixels.tx);
    wish.dy = toPixels.ty - std::floor(toPixels.ty);
  }
  const Source::Sharpness could = source.offered(wish);
  Texture* kept = keptOf(source);
  if (!kept) kept = make(source, could);

  const bool isFirst = kept->frame != frame_;
  if (isFirst) {
    kept->manyPlaces = kept->uses > 1;
    kept->uses = 0;
  }
  if (could != kept->made) {
    const double sharper = std::max(could.x / kept->made.x, could.y / kept->made.y);
    const bool atRest = isStill || (kept->frame == frame_ - 1 && kept->wished == wish);
    const bool isDue = !isFirst || kept->manyPlaces ? sharper > 1.01 : atRest || sharper > 2;
    if (isDue && (isStill || source.ready(could))) {
      const int uses = kept->uses;
      const bool manyPlaces = kept->manyPlaces;
      kept = make(source, could);
      kept->uses = uses;
      kept->manyPlaces = manyPlaces;
    } else if (isDue || (isFirst && !kept->manyPlaces)) {
      hasSofter_ = true;
    }
  }
  kept->frame = frame_;
  kept->wished = wish;
  ++kept->uses;
  return *kept;
}

// When a page full of pictures is suddenly shown small, they get their copies over a few frames.
bool Textures::mayAddSmaller(const Texture& texture) {
  constexpr int most = 1'000'000;
  const int pixels = texture.width * texture.height;
  if (shrunk_ > 0 && shrunk_ + pixels > most) {
    hasSofter_ = true;
    return false;
  }
  shrunk_ += pixels;
  return true;
}

// OpenGL has a call for this, but where a processor does the painting, its first use takes a fifth of a
// second.
void Textures::addSmaller(Texture& texture) {
  texture.hasSmaller = true;
  bind(texture.id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 1000);
  Pixels pixels{texture.width, texture.height, {}};
  pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
  glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
  for (int level = 1; pixels.width > 1 || pixels.height > 1; ++level) {
    pixels = halved(pixels);
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 pixels.rgba.data());
  }
}

}  // namespace engine
