// The painter's shader programs.
#pragma once

namespace engine {

enum class Paint { plain, picture, shape, texturedShape, kinds };  // `texturedShape`: filled with a picture
inline constexpr int maxMasks = 4;

struct Shader {
  unsigned id = 0;
  int sizeLocation = -1, maskTransformLocations[maxMasks] = {-1, -1, -1, -1};  // of these uniforms
  // The painter's `targetVersion_` and `masksVersion_` when the uniforms were last set; -1: never.
  long targetVersion = -1, masksVersion = -1;
};

// Compiles the program for a kind of content with 0 to 4 masks. Colours are premultiplied. Texture unit 0 is
// the picture, the next ones are the masks. `coversCorner`: for content that extends beyond a corner of the
// target.
Shader makeShader(Paint paint, int masks, bool coversCorner);

}  // namespace engine
