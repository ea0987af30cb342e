// What the stage asks of whoever paints it. The back ends stand in engine/paint.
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
  // First scaled, then turned by degrees, clockwise, then put to its place.
  static Matrix pose(double x, double y, double degrees, double xScale, double yScale);

  Matrix operator*(const Matrix& inner) const {  // first `inner`, then this
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  std::pair<double, double> operator()(double x, double y) const {
    return {a * x + c * y + tx, b * x + d * y + ty};
  }
  double determinant() const { return a * d - b * c; }
  Matrix inverse() const;  // all zeros when there is none
  bool operator==(const Matrix&) const = default;
};

Box hull(const Matrix& place, const Box& box);  // the upright box around what `place` makes of it
Box common(const Box& a, const Box& b);         // turned inside out when they have nothing in common

Colour between(const Colour& from, const Colour& to, double part);  // 0 to 1

struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> rgba;  // premultiplied, red in the lowest byte, rows from the top
};

// Something that can be painted at any sharpness: a picture file, a text. The painter keeps its pixels for
// it.
class Source {
 public:
  virtual ~Source() = default;
  double width = 0, height = 0;  // in units

  // How many pixels a unit should have, and where in the pixel grid its top left corner lies (0 to 1).
  struct Sharpness {
    double x = 1, y = 1, dx = 0, dy = 0;
    bool operator==(const Sharpness&) const = default;
  };
  // What `pixels` would really give for a wish: a picture has one or two sizes, a text any.
  virtual Sharpness offered(Sharpness wished) const = 0;
  virtual Pixels pixels(Sharpness offered) = 0;
  static constexpr double longestSide = 4096;  // in pixels: every graphics card takes it
  // False: `pixels` would take long. The work has then begun beside, and a softer copy may do for the moment.
  virtual bool ready(Sharpness) { return true; }

  std::shared_ptr<void> kept;  // the painter's own copy; dropped when the contents change
};

// A rectangle, rounded or not, or (with radius = half its side) a circle; the stroke lies half inside its
// edge.
struct Shape {
  double width = 0, height = 0, radius = 0;
  Fill fill = white;
  std::shared_ptr<Source> picture{};  // of the fill, when it is one
  Colour stroke = clear;
  double strokeWidth = 0;
};

class Painter {
 public:
  virtual ~Painter() = default;
  // `place` takes the source's own units (0,0 to width,height) to the canvas. With a part, only this part of
  // it is painted, as if it were the whole.
  virtual void picture(Source& source, const Matrix& place, Colour tint, Blend blend,
                       const Box* part = nullptr) = 0;
  virtual void shape(const Shape& shape, const Matrix& place, double alpha, Blend blend) = 0;

  // Until the pop, only what lies in the white of the mask shows; masks nest. A null source is all white: a
  // cut to the rectangle of this size.
  virtual void pushMask(Source* mask, double width, double height, const Matrix& place) = 0;
  virtual void popMask() = 0;

  // What `draw` paints, in the source's own units, goes into the source's kept pixels and stays there. When
  // it offers another sharpness than before, what it held is taken over.
  virtual void paintInto(Source& source, const std::function<void()>& draw) = 0;
  virtual double sharpness() const = 0;  // pixels a unit of the canvas
  // The same across and down: a window may stretch it.
  virtual Source::Sharpness grain() const { return {sharpness(), sharpness(), 0, 0}; }
};

}  // namespace engine
