#include "engine/stage/painter.h"

TEST(Matrix, TheInverseUndoesIt) {
  engine::Matrix m{0, 2, -3, 0, 10, 20};
  auto [x, y] = m.inverse()(m(5, 7).first, m(5, 7).second);
  EXPECT_DOUBLE_EQ(x, 5);
  EXPECT_DOUBLE_EQ(y, 7);
}
