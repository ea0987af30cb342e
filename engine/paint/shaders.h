// The few programs that the graphics card runs.
#pragma once

namespace engine {

enum class Paint { plain, picture, shape, filledShape, kinds };
inline constexpr int maxMasks = 4;

struct Shader {
  unsigned id = 0;
  int size = -1, maskPlaces[maxMasks] = {-1, -1, -1, -1};
  long target = -1, masks = -1;  // which values it was last told
};

// Pictures and shapes, each with 0 to 4 masks. Colours are premultiplied. Texture 0 is the picture, the masks
// follow. `coversCorner`: for what reaches beyond one of the target.
Shader makeShader(Paint paint, int masks, bool coversCorner);

}  // namespace engine
