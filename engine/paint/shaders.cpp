#include "engine/paint/shaders.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <stdexcept>
#include <string>

namespace engine {
namespace {

// Positions are in pixels of the target; `size` scales them to OpenGL's clip space from -1 to 1. When a
// picture is painted, `point` is the position in the picture, from 0 to 1. When a shape is painted, `point`
// is the position relative to the shape's centre, in the shape's units.
const std::string vertexHead = R"(
uniform vec2 size;
layout(location = 0) in vec2 position;
)";

const std::string quadVertex = R"(
layout(location = 1) in vec2 inPicture;
layout(location = 2) in vec4 colour;
LINEAR out vec2 point;
LINEAR out vec4 tint;
void main() {
  point = inPicture;
  tint = colour;
)";

const std::string shapeVertex = R"(
layout(location = 1) in vec2 fromCentre;
layout(location = 2) in vec4 measures;
layout(location = 3) in vec4 fillColour;
layout(location = 4) in vec4 strokeColour;
LINEAR out vec2 point;
LINEAR out vec4 fill;
flat out vec4 stroke;
flat out vec4 form;  // half the width and height, the corners' radius, half the stroke's width
void main() {
  point = fromCentre;
  form = measures;
  fill = fillColour;
  stroke = strokeColour;
)";

const std::string fragmentHead = R"(
out vec4 result;
uniform sampler2D picture;
LINEAR in vec2 point;
)";

const std::string plainFragment = R"(
LINEAR in vec4 tint;
void main() {
  result = tint;
)";

const std::string pictureFragment = R"(
LINEAR in vec4 tint;
void main() {
  result = texture(picture, point) * tint;
)";

// How much of a pixel the shape covers depends on the pixel's distance from the shape's edge. This distance
// is first computed in the shape's units. It is then converted to pixels, so that edges are antialiased over
// one pixel at any scale and rotation.
const std::string shapeFragment = R"(
LINEAR in vec4 fill;
flat in vec4 stroke;
flat in vec4 form;
void main() {
  float radius = form.z;
  vec2 beyond = abs(point) - form.xy + radius;
  float edgeDistance;
  vec2 outwards;
  if (radius > 0 && beyond.x > 0 && beyond.y > 0) {
    edgeDistance = length(beyond);
    outwards = beyond / edgeDistance;
  } else {
    outwards = beyond.x > beyond.y ? vec2(1, 0) : vec2(0, 1);
    edgeDistance = max(beyond.x, beyond.y);
  }
  edgeDistance -= radius;
  outwards *= 2 * step(0, point) - 1;
  float pixels = 1 / length(vec2(dot(outwards, dFdx(point)), dot(outwards, dFdy(point))));
  float filled = clamp(0.5 - edgeDistance * pixels, 0, 1);
  float stroked = clamp(0.5 - (edgeDistance - form.w) * pixels, 0, 1) -
                  clamp(0.5 - (edgeDistance + form.w) * pixels, 0, 1);
  vec4 line = stroke * stroked;
  vec4 inside = fill * filled;
#ifdef TEXTURED
  inside *= texture(picture, point / form.xy * 0.5 + 0.5);
#endif
  result = line + inside * (1 - line.a);
)";

unsigned compile(unsigned kind, const std::string& text) {
  unsigned shader = glCreateShader(kind);
  const char* lines = text.c_str();
  glShaderSource(shader, 1, &lines, nullptr);
  glCompileShader(shader);
  int isCompiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
  if (!isCompiled) {
    char why[1000] = "";
    glGetShaderInfoLog(shader, sizeof why, nullptr, why);
    throw std::runtime_error("The graphics card refuses a shader: "s + why);
  }
  return shader;
}

}  // namespace

Shader makeShader(Paint paint, int masks, bool coversCorner) {
  bool isShape = paint == Paint::shape || paint == Paint::texturedShape;
  // Nothing is painted in perspective, so `noperspective` can be used. It saves a division per pixel in
  // software rendering. But with it, Mesa distorts pictures that extend beyond a corner of the target.
  const std::string begin =
      "#version 140\n#extension GL_ARB_explicit_attrib_location : require\n#define LINEAR "s +
      (coversCorner ? "smooth" : "noperspective") + "\n";
  std::string vertex = begin + vertexHead, fragment = begin + fragmentHead, vertexEnd, fragmentEnd;
  if (paint == Paint::texturedShape) fragment += "#define TEXTURED\n";
  for (int i = 0; i < masks; ++i) {
    std::string n = std::to_string(i);
    vertex += "uniform mat3x2 maskTransform" + n + ";\nLINEAR out vec2 inMask" + n + ";\n";
    fragment += "uniform sampler2D mask" + n + ";\nLINEAR in vec2 inMask" + n + ";\n";
    vertexEnd += "  inMask" + n + " = maskTransform" + n + " * vec3(position, 1);\n";
    fragmentEnd += "  result *= texture(mask" + n + ", inMask" + n + ").r;\n";
  }
  vertex += (isShape ? shapeVertex : quadVertex) + vertexEnd +
            "  gl_Position = vec4(position * size - sign(size), 0, 1);\n}\n";
  fragment += (isShape                 ? shapeFragment
               : paint == Paint::plain ? plainFragment
                                       : pictureFragment) +
              fragmentEnd + "}\n";

  Shader shader;
  shader.id = glCreateProgram();
  unsigned parts[] = {compile(GL_VERTEX_SHADER, vertex), compile(GL_FRAGMENT_SHADER, fragment)};
  for (unsigned part : parts) glAttachShader(shader.id, part);
  glLinkProgram(shader.id);
  for (unsigned part : parts) glDeleteShader(part);
  glUseProgram(shader.id);
  shader.sizeLocation = glGetUniformLocation(shader.id, "size");
  glUniform1i(glGetUniformLocation(shader.id, "picture"), 0);
  for (int i = 0; i < masks; ++i) {
    std::string n = std::to_string(i);
    shader.maskTransformLocations[i] = glGetUniformLocation(shader.id, ("maskTransform" + n).c_str());
    glUniform1i(glGetUniformLocation(shader.id, ("mask" + n).c_str()), i + 1);
  }
  return shader;
}

}  // namespace engine
