// Paints with OpenGL, into a window or into memory. It works with and without a GPU.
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
    bool fromTop = true;  // whether the first row of pixels is the top one; false for a window
    // Paints a single picture and no animation. All textures then get their final resolution in this frame.
    bool still = true;
  };
  virtual void makeCurrent() = 0;
  virtual void begin(const Target& target) = 0;
  // Completes the frame. Returns true if the next frame has to be painted even if nothing changes, because
  // some textures don't have their final resolution or their mipmaps yet.
  virtual bool end() = 0;
};

// `makeCurrent` has to make the painter's OpenGL context the current one.
std::unique_ptr<GlPainter> makeGlPainter(std::function<void()> makeCurrent);

}  // namespace engine
