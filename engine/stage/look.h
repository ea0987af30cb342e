// Value types for appearance and layout.
#pragma once

#include "engine/files/files.h"

namespace engine {

struct Colour {  // channels from 0 to 1
  double r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Colour&) const = default;
};
inline constexpr Colour white{1, 1, 1}, black{0, 0, 0}, clear{0, 0, 0, 0};
constexpr Colour grey(double level, double alpha = 1) { return {level, level, level, alpha}; }

struct Anchor {  // as fractions of the object's size
  double x = 0.5, y = 0.5;
  bool operator==(const Anchor&) const = default;
};
inline constexpr Anchor topLeft{0, 0}, top{0.5, 0}, topRight{1, 0}, left{0, 0.5}, centre{0.5, 0.5},
    right{1, 0.5}, bottomLeft{0, 1}, bottom{0.5, 1}, bottomRight{1, 1};

struct Box {
  double left = 0, top = 0, right = 0, bottom = 0;
  double width() const { return right - left; }
  double height() const { return bottom - top; }
  bool holds(double x, double y) const { return x >= left && x < right && y >= top && y < bottom; }
  bool operator==(const Box&) const = default;
};

struct Gradient {
  Colour from, to;
  bool down = true;  // top to bottom; false: left to right
};

// A colour, a gradient or a picture.
struct Fill {
  Fill(Colour colour) : from(colour), to(colour) {}
  Fill(Gradient gradient) : from(gradient.from), to(gradient.to), down(gradient.down) {}
  Fill(Path picture) : from(white), to(white), picture(std::move(picture)) {}
  Colour from, to;
  bool down = true;
  Path picture{};
};

enum class Blend { normal, add, multiply, erase };
enum class Filter {
  none,
  blur,    // strength: its width in units
  edges,   // strength 1: bright lines on black; -1: dark lines on white
  emboss,  // like pressed into white paper; strength: the depth, 0 to 1
  darken   // strength: the factor for the brightness; above 1, the picture gets brighter
};

}  // namespace engine
