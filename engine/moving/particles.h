// Emitters of small things: sparks, rain, flames, wisps. All that an emitter does is data.
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Range {
  double from = 0, to = 0;
  Range(double both) : from(both), to(both) {}
  Range(double from, double to) : from(from), to(to) {}
};

struct Particle {  // what `died` is told
  double x = 0, y = 0;
};

struct Emitter {
  // How many, how often.
  int count = 1;
  Ms every = 500ms;

  // Where: at the emitter's point, in a rectangle of the canvas, or in a ring around the point.
  double x = centreX, y = centreY;
  std::optional<Box> within{};
  double ring = 0;

  // What: a circle of `radius`, or a picture of this size.
  Path picture{};
  double radius = 4;
  Range width = 0, height = 0;         // height 0: as wide as high
  std::vector<Colour> colours{white};  // one by chance; tints a picture
  std::vector<Colour> laterColours{};  // towards one of these within `recolour`
  Ms recolour = 200ms;
  Blend blend = Blend::normal;
  double rotation = 0;

  // How it lives: fades in to `alpha`, waits, and fades to `endAlpha` over its life.
  double startAlpha = 0, alpha = 1, endAlpha = 0;
  Ms fadeIn = 0ms, wait = 0ms, life = 1000ms;

  // How it moves, a frame at a time (60 a second). Directions in degrees, 90 is up.
  double speed = 0;
  std::vector<double> directions{};  // in turn
  Range direction = 90;              // else by chance, in half degrees
  double jitter = 0;                 // added to each part of its speed by chance
  double gravityX = 0, gravityY = 0;
  double pullToX = 0;          // pushes it towards the emitter's x by this part of the distance
  bool lightWhenLarge = true;  // gravity and pulls act less on large ones
  double spin = 0;
  double growX = 0, growY = 0;
  Range scaleX{0.1, 100}, scaleY{0.1, 100};

  std::function<void(Particle)> died{};
};

// A handle on a running emitter: its particles stand in a layer of their own, on top when it was made.
class Emitting {
 public:
  void start();  // once every period, the first time one period from now
  void pause();
  void fire();  // once, at once
  void at(double x, double y);
  void remove();  // with every particle
  Group layer() const;
  struct State;
  std::shared_ptr<State> state;
};
Emitting emitter(Emitter how);

}  // namespace engine
