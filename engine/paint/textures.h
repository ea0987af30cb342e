// What the painter keeps of pictures and texts: their pixels, on the graphics card, as sharp as they are
// seen.
#pragma once

#include <array>

#include "engine/stage/painter.h"

namespace engine {

// Neither turned nor slanted: its edges run along the pixels.
bool isStraight(const Matrix& matrix);

// An upright box whose corners may be cut off: clockwise from the upper left, in parts of the texture.
using Outline = std::array<std::pair<double, double>, 8>;

struct Texture {
  std::shared_ptr<std::vector<unsigned>> unused;  // where its number goes at its end
  unsigned id = 0;                                // 0: there is nothing to see
  int width = 0, height = 0;
  bool opaque = true, clearEdges = true, hasSmaller = false;
  std::optional<Outline> outline{};  // beyond, all is clear
  Source::Sharpness made, wished;
  long frame = 0;  // the last one that showed it,
  int uses = 0;    // and how often it did
  bool manyPlaces = false;
  ~Texture() {
    if (id) unused->push_back(id);
  }
};

class Textures {
 public:
  void beginFrame();
  bool hasSofter() const { return hasSofter_; }  // one more frame would show something sharper
  void bind(unsigned id);                        // as the picture that shaders read

  // A text is made anew at the very sharpness at which it stands when it is at rest, and keeps its pixels
  // while it moves or grows. What stands in several places is as sharp as the largest of them.
  Texture& of(Source& source, const Matrix& toPixels, bool isStill);
  Texture* keptOf(const Source& source) const;  // null: there is none yet
  Texture* make(Source& source, Source::Sharpness sharpness);
  void addSmaller(Texture& texture);           // copies for whoever shrinks it a lot
  bool mayAddSmaller(const Texture& texture);  // or has this frame done enough?

  unsigned upload(const Pixels& pixels);
  // Sources go at any place in the app, where nothing can be said to OpenGL: their pixels are cleared away
  // with the next frame.
  void drop(unsigned id) { unused_->push_back(id); }
  void clearAway();

 private:
  std::shared_ptr<std::vector<unsigned>> unused_ = std::make_shared<std::vector<unsigned>>();
  std::optional<unsigned> bound_;
  long frame_ = 0;
  bool hasSofter_ = false;
  int shrunk_ = 0;  // pixels that this frame has made smaller copies of
};

}  // namespace engine
