#include "engine/stage/painter.h"

namespace engine {

Matrix Matrix::inverse() const {
  double det = determinant();
  if (det == 0) return {0, 0, 0, 0, 0, 0};
  Matrix inv{d / det, -b / det, -c / det, a / det, 0, 0};
  inv.tx = -(inv.a * tx + inv.c * ty);
  inv.ty = -(inv.b * tx + inv.d * ty);
  return inv;
}

}  // namespace engine
