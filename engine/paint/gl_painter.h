// The OpenGL painter. It is the same for a window and for memory, with and without a GPU.
#pragma once

#include <memory>

#include "engine/stage/painter.h"

namespace engine {

class GlPainter : public Painter {
 public:
  struct Target {
    unsigned framebuffer = 0;
    int width = 0, height = 0;  // in pixels
    Matrix toPixels;            // from canvas units
    Colour background = black;
    bool fromTop = true;  // row order; a window's first row is at the bottom
    bool still = true;    // a single picture, no animation: everything in full resolution at once
  };
  virtual void makeCurrent() = 0;
  virtual void begin(const Target& target) = 0;
  // Completes the frame. Returns true if another one is needed, since some textures weren't final yet.
  virtual bool end() = 0;
};

// `makeCurrent` has to make the painter's OpenGL context the current one.
std::unique_ptr<GlPainter> makeGlPainter(std::function<void()> makeCurrent);

}  // namespace engine
