// The painter's shader programs.
#pragma once

namespace engine {

enum class Paint { plain, picture, shape, texturedShape, kinds };  // `texturedShape`: filled with a picture
inline constexpr int maxMasks = 4;

struct Shader {
  unsigned id = 0;
  // The locations of the uniforms `size` and `maskTransform0` to `maskTransform3`.
  int sizeLocation = -1, maskTransformLocations[maxMasks] = {-1, -1, -1, -1};
  // The painter counts how often its target and its masks have changed. These are its counts when the
  // uniforms were last set; -1: never.
  long targetVersion = -1, masksVersion = -1;
};

// Compiles the program for a kind of content with 0 to 4 masks. Colours are premultiplied. Texture unit 0 is
// the picture, the next ones are the masks. Content that extends beyond a corner of the target needs a slower
// program, which `coversCorner` selects: the usual one would distort it.
Shader makeShader(Paint paint, int masks, bool coversCorner);

}  // namespace engine
