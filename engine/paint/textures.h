// The painter's texture cache: pictures and texts on the graphics card, in the resolution in which they are
// shown.
#pragma once

#include <array>

#include "engine/stage/painter.h"

namespace engine {

// Returns whether a box's edges stay parallel to the pixel grid: no shear, and no rotation except by
// multiples of 90 degrees.
bool isStraight(const Matrix& matrix);

// The outline of a box whose corners may be cut off: eight points, clockwise from the upper left, in texture
// coordinates.
using Outline = std::array<std::pair<double, double>, 8>;

struct Texture {
  // Receives the id on destruction: the texture is deleted later, when an OpenGL context is current.
  std::shared_ptr<std::vector<unsigned>> idsToDelete;
  unsigned id = 0;  // 0: the source has no pixels
  int width = 0, height = 0;
  bool opaque = true, hasMipmaps = false;
  bool clearEdges = true;            // the outermost pixels are transparent, so edges need no antialiasing
  std::optional<Outline> outline{};  // everything outside is transparent
  Source::Resolution resolution;     // of this texture
  Source::Resolution wished;         // the resolution that its last use would need
  long frame = 0;                    // the number of the last frame that used this texture
  int uses = 0;                      // how often that frame has used it
  // Whether the source is shown in several places: the previous frame that used it did so more than once.
  bool manyPlaces = false;
  ~Texture() {
    if (id) idsToDelete->push_back(id);
  }
};

class TextureCache {
 public:
  void beginFrame();
  // Returns true if some textures get their final resolution or their mipmaps only in a later frame.
  bool needsNextFrame() const { return needsNextFrame_; }
  void bind(unsigned id);  // to the texture unit from which the shaders read pictures

  // Returns the texture of a source, and renders it again if its resolution doesn't fit. A text at rest gets
  // the exact resolution and subpixel position; while it moves or grows, it keeps its texture until it needs
  // more than twice the resolution. A source that is shown in several places gets the resolution of the
  // largest one.
  Texture& textureFor(Source& source, const Matrix& toPixels, bool isStill);
  Texture* findTexture(const Source& source) const;  // null if this cache has none
  Texture* makeTexture(Source& source, Source::Resolution resolution);
  void addMipmaps(Texture& texture);           // to paint it much smaller
  bool mayAddMipmaps(const Texture& texture);  // false if this frame has already added enough

  unsigned upload(const Pixels& pixels);
  // Marks a texture for `deleteDropped`.
  void drop(unsigned id) { idsToDelete_->push_back(id); }
  void deleteDropped();

 private:
  std::shared_ptr<std::vector<unsigned>> idsToDelete_ = std::make_shared<std::vector<unsigned>>();
  std::optional<unsigned> bound_;
  long frame_ = 0;
  bool needsNextFrame_ = false;
  int mipmappedPixels_ = 0;  // in this frame
};

}  // namespace engine
