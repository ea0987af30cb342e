#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/stage/painter.h"

namespace engine {

Matrix Matrix::pose(double x, double y, double degrees, double xScale, double yScale) {
  if (degrees == 0) return {xScale, 0, 0, yScale, x, y};
  const double turn = degrees * std::numbers::pi / 180, cosine = std::cos(turn), sine = std::sin(turn);
  return {cosine * xScale, sine * xScale, -sine * yScale, cosine * yScale, x, y};
}

Matrix Matrix::inverse() const {
  double det = determinant();
  if (det == 0) return {0, 0, 0, 0, 0, 0};
  Matrix inv{d / det, -b / det, -c / det, a / det, 0, 0};
  inv.tx = -(inv.a * tx + inv.c * ty);
  inv.ty = -(inv.b * tx + inv.d * ty);
  return inv;
}

Box boundingBox(const Matrix& transform, const Box& box) {
  auto [x, y] = transform(box.left, box.top);
  Box all{x, y, x, y};
  for (auto [x, y] :
       {transform(box.right, box.top), transform(box.left, box.bottom), transform(box.right, box.bottom)}) {
    all.left = std::min(all.left, x);
    all.right = std::max(all.right, x);
    all.top = std::min(all.top, y);
    all.bottom = std::max(all.bottom, y);
  }
  return all;
}

Box intersection(const Box& a, const Box& b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
          std::min(a.bottom, b.bottom)};
}

Colour between(const Colour& from, const Colour& to, double part) {
  return {std::lerp(from.r, to.r, part), std::lerp(from.g, to.g, part), std::lerp(from.b, to.b, part),
          std::lerp(from.a, to.a, part)};
}

}  // namespace engine
