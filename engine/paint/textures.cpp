#include "engine/paint/textures.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace engine {
namespace {

// Returns a mipmap's next level: each pixel is the mean of four.
Pixels halfSize(const Pixels& large) {
  Pixels small{std::max(1, large.width / 2), std::max(1, large.height / 2), {}};
  small.rgba.reserve(std::size_t(small.width) * small.height);
  std::size_t right = large.width > 1, down = large.height > 1 ? std::size_t(large.width) : 0;
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x) {
      const std::uint32_t* four = &large.rgba[std::size_t(y) * 2 * large.width + std::size_t(x) * 2];
      std::uint32_t even = 0x020002, odd = 0x020002;  // two channels at once; starts at 2 for rounding
      for (std::uint32_t pixel : {four[0], four[right], four[down], four[down + right]}) {
        even += pixel & 0xff00ff;
        odd += pixel >> 8 & 0xff00ff;
      }
      small.rgba.push_back((even >> 2 & 0xff00ff) | (odd >> 2 & 0xff00ff) << 8);
    }
  return small;
}

// Checks whole rows, which is many times as fast as single pixels.
bool isOpaque(const Pixels& pixels) {
  for (auto row = pixels.rgba.begin(); row != pixels.rgba.end(); row += pixels.width)
    if (std::reduce(row, row + pixels.width, ~0u, std::bit_and()) >> 24 != 255) return false;
  return true;
}

void include(Box& box, double x, double y) {
  box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
}

// Returns the intersection of the smallest upright box and the smallest box at 45 degrees that contain all
// visible pixels. Both boxes are half a pixel larger, since filtering blends neighbouring pixels.
std::optional<Outline> outlineOf(const Pixels& pixels) {
  constexpr double far = 1e9;
  Box box{far, far, -far, -far}, slanted = box;  // the axes of `slanted` are x + y and y - x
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

void TextureCache::beginFrame() {
  deleteDropped();
  bound_.reset();
  ++frame_;
  needsNextFrame_ = false;
  mipmappedPixels_ = 0;
}

void TextureCache::deleteDropped() {
  glDeleteTextures(int(idsToDelete_->size()), idsToDelete_->data());
  idsToDelete_->clear();
}

void TextureCache::bind(unsigned id) {
  glActiveTexture(GL_TEXTURE0);  // the masks use other units
  if (bound_ != id) glBindTexture(GL_TEXTURE_2D, id);
  bound_ = id;
}

unsigned TextureCache::upload(const Pixels& pixels) {
  unsigned id = 0;
  glGenTextures(1, &id);
  bind(id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               pixels.rgba.empty() ? nullptr : pixels.rgba.data());
  return id;
}

Texture* TextureCache::findTexture(const Source& source) const {
  auto cachedTexture = static_cast<Texture*>(source.cachedTexture.get());
  return cachedTexture && cachedTexture->idsToDelete == idsToDelete_ ? cachedTexture : nullptr;
}

Texture* TextureCache::makeTexture(Source& source, Source::Resolution resolution) {
  auto texture = std::make_shared<Texture>();
  texture->idsToDelete = idsToDelete_;
  texture->resolution = resolution;
  Pixels pixels = source.pixels(resolution);
  int w = texture->width = pixels.width, h = texture->height = pixels.height;
  if (w > 0 && h > 0) {
    auto alpha = [&](int x, int y) { return pixels.rgba[std::size_t(y) * w + x] >> 24; };
    texture->opaque = isOpaque(pixels);
    for (int x = 0; x < w; ++x) texture->clearEdges = texture->clearEdges && !alpha(x, 0) && !alpha(x, h - 1);
    for (int y = 0; y < h; ++y) texture->clearEdges = texture->clearEdges && !alpha(0, y) && !alpha(w - 1, y);
    if (texture->clearEdges) texture->outline = outlineOf(pixels);
    texture->id = upload(pixels);
  }
  source.cachedTexture = texture;
  return texture.get();
}

Texture& TextureCache::textureFor(Source& source, const Matrix& toPixels, bool isStill) {
  Source::Resolution wish{std::hypot(toPixels.a, toPixels.b), std::hypot(toPixels.c, toPixels.d), 0, 0};
  if (isStraight(toPixels) && toPixels.a > 0 && toPixels.d > 0) {
    wish.dx = toPixels.tx - std::floor(toPixels.tx);
    wish.dy = toPixels.ty - std::floor(toPixels.ty);
  }
  const Source::Resolution available = source.supported(wish);
  Texture* texture = findTexture(source);
  if (!texture) texture = makeTexture(source, available);

  const bool isFirstUse = texture->frame != frame_;  // in this frame
  if (isFirstUse) {
    texture->manyPlaces = texture->uses > 1;
    texture->uses = 0;
  }
  if (available != texture->resolution) {
    const double sharper = std::max(available.x / texture->resolution.x, available.y / texture->resolution.y);
    const bool atRest = isStill || (texture->frame == frame_ - 1 && texture->wished == wish);
    const bool isInOnePlace = isFirstUse && !texture->manyPlaces;
    // If the source is shown in several places, its texture is only replaced by a sharper one. So the largest
    // of these places determines the resolution.
    const bool isDue = isInOnePlace ? atRest || sharper > 2 : sharper > 1.01;
    if (isDue && (isStill || source.ready(available))) {
      const int uses = texture->uses;
      const bool manyPlaces = texture->manyPlaces;
      texture = makeTexture(source, available);
      texture->uses = uses;
      texture->manyPlaces = manyPlaces;
    } else if (isDue || isInOnePlace) {
      needsNextFrame_ = true;
    }
  }
  texture->frame = frame_;
  texture->wished = wish;
  ++texture->uses;
  return *texture;
}

// If many pictures shrink at once, their mipmaps are added over several frames.
bool TextureCache::mayAddMipmaps(const Texture& texture) {
  constexpr int limit = 1'000'000;
  const int pixels = texture.width * texture.height;
  if (mipmappedPixels_ > 0 && mipmappedPixels_ + pixels > limit) {
    needsNextFrame_ = true;
    return false;
  }
  mipmappedPixels_ += pixels;
  return true;
}

// Computes the mipmaps on the CPU: with software rendering, the first call of glGenerateMipmap takes 200 ms.
void TextureCache::addMipmaps(Texture& texture) {
  texture.hasMipmaps = true;
  bind(texture.id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 1000);
  Pixels pixels{texture.width, texture.height, {}};
  pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
  glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
  for (int level = 1; pixels.width > 1 || pixels.height > 1; ++level) {
    pixels = halfSize(pixels);
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 pixels.rgba.data());
  }
}

}  // namespace engine
