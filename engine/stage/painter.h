// The interface between the stage and its renderer, which is in engine/paint.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/stage/look.h"

namespace engine {

// x' = a x + c y + tx,  y' = b x + d y + ty
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  static Matrix shift(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static Matrix stretch(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  // Scales, then rotates (in degrees, clockwise), then translates.
  static Matrix pose(double x, double y, double degrees, double xScale, double yScale);

  Matrix operator*(const Matrix& inner) const {  // applies `inner` first
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  std::pair<double, double> operator()(double x, double y) const {
    return {a * x + c * y + tx, b * x + d * y + ty};
  }
  double determinant() const { return a * d - b * c; }
  Matrix inverse() const;  // all zeros if the matrix is singular
  bool operator==(const Matrix&) const = default;
};

Box boundingBox(const Matrix& transform, const Box& box);  // of the transformed box, parallel to the axes
Box intersection(const Box& a, const Box& b);              // of negative size if the boxes don't overlap

Colour between(const Colour& from, const Colour& to, double part);  // `part` from 0 to 1

struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> rgba;  // premultiplied, red in the lowest byte, rows from the top
};

// An image that can be rendered at different resolutions: a picture file, a text. The painter caches its
// texture in `cachedTexture`.
class Source {
 public:
  virtual ~Source() = default;
  double width = 0, height = 0;  // in the source's own units, which `Painter::picture` maps to the canvas

  // The resolution in pixels per unit, and the offset of the top left corner in the pixel grid (0 to 1).
  struct Resolution {
    double x = 1, y = 1, dx = 0, dy = 0;
    bool operator==(const Resolution&) const = default;
  };
  // Returns the resolution to use when `wished` is needed. Picture files support only a few resolutions.
  // Texts support any, unless a side of the texture would be longer than `longestSide`.
  virtual Resolution supported(Resolution wished) const = 0;
  virtual Pixels pixels(Resolution resolution) = 0;
  static constexpr double longestSide = 4096;  // in pixels; every graphics card supports such textures
  // Returns false if `pixels` would take long. The work then starts in the background, and the painter can
  // use a texture of lower resolution until it is done.
  virtual bool ready(Resolution) { return true; }

  std::shared_ptr<void> cachedTexture;  // the painter's texture; reset it when the contents change
};

// A rectangle with or without rounded corners, or a circle if the radius is half its side. The stroke is
// centred on the edge.
struct Shape {
  double width = 0, height = 0, radius = 0;
  Fill fill = white;
  std::shared_ptr<Source> picture{};  // the fill's picture, if it has one
  Colour stroke = clear;
  double strokeWidth = 0;
};

class Painter {
 public:
  virtual ~Painter() = default;
  // `transform` maps the source's units (0,0 to width,height) to the canvas. With `part`, only this section
  // of the source is painted: at its own size, and with its upper left corner at 0,0.
  virtual void picture(Source& source, const Matrix& transform, Colour tint, Blend blend,
                       const Box* part = nullptr) = 0;
  virtual void shape(const Shape& shape, const Matrix& transform, double alpha, Blend blend) = 0;

  // Clips everything that is painted until `popMask` to the white areas of the mask. Masks nest. A null mask
  // clips to the rectangle of this size.
  virtual void pushMask(Source* mask, double width, double height, const Matrix& transform) = 0;
  virtual void popMask() = 0;

  // Calls `draw`. All that it paints goes into the source's texture instead of onto the screen, and its
  // coordinates are in the source's units. The texture keeps its earlier contents, even if the resolution of
  // the source has changed.
  virtual void paintInto(Source& source, const std::function<void()>& draw) = 0;
  // Pixels per unit of the canvas on each axis. They differ if the window stretches the canvas.
  virtual Source::Resolution canvasResolution() const = 0;
};

}  // namespace engine
