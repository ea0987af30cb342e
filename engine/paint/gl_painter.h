// The stage's painter, on OpenGL: the same for a window, for memory, with a GPU and without.
#pragma once

#include <memory>

#include "engine/stage/painter.h"

namespace engine {

class GlPainter : public Painter {
 public:
  struct Target {
    unsigned framebuffer = 0;
    int width = 0, height = 0;  // in pixels
    Matrix toPixels;            // from the canvas
    Colour ground = black;      // what it is filled with first
    bool fromTop = true;        // the order of its rows: a window's count from the bottom
    bool still = true;          // a single picture: everything at its sharpest at once
  };
  virtual void makeCurrent() = 0;
  virtual void begin(const Target& target) = 0;
  // True: a text that was moving is painted from a softer copy, so one more frame is due.
  virtual bool end() = 0;
};

// `makeCurrent` makes the context that the painter works in the current one.
std::unique_ptr<GlPainter> openGlPainter(std::function<void()> makeCurrent);

}  // namespace engine
