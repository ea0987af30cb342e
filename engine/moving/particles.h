// Emitters of small things that live for a moment: sparks, rain, flames, wisps. All that an emitter does is
// data.
//
//   Emitter fire = emitters::flame;
//   fire.x = 300, fire.y = 500;
//   auto burning = emitter(fire);
//   burning.start();
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Range {  // both ends included
  double from = 0, to = 0;
  Range(double both) : from(both), to(both) {}
  Range(double from, double to) : from(from), to(to) {}
};

struct Particle {  // what `died` is told
  double x = 0, y = 0;
};

struct Emitter {
  int count = 1;     // at a time
  Ms every = 500ms;  // once started

  // Where they begin: at a point, in a ring around it (from 1 unit out to `ring`), or anywhere in a
  // rectangle.
  double x = centreX, y = centreY;
  double ring = 0;
  std::optional<Box> within{};

  // What they are: discs of `radius`, soft lights, or pictures.
  double radius = 4;
  bool glows = false;
  Path picture{};
  Range width = 0, height = 0;         // of a light or a picture; height 0: as high as wide
  double rotation = 0;                 // which they begin with
  std::vector<Colour> colours{white};  // one of them by chance
  std::vector<Colour> laterColours{};  // turns to one of these within `recolour`
  Ms recolour = 200ms;
  Blend blend = Blend::normal;

  // How they live: fade in to `alpha`, wait, and fade to `endAlpha` over their life.
  double startAlpha = 0, alpha = 1, endAlpha = 0;
  Ms fadeIn = 0ms, wait = 0ms, life = 1000ms;
  std::function<void(Particle)> died{};

  // How they move, in units a frame (60 a second).
  double speed = 0;
  Range direction = 90;              // by chance; in degrees, 0 to the right and 90 up
  std::vector<double> directions{};  // or these, in turn
  double stray = 0;                  // up to this much speed more or less, on either axis
  double gravityX = 0, gravityY = 0;
  double gather = 0;            // pushes them towards the emitter's x, by this part of the distance
  bool lightWhenSmall = false;  // gravity and pushes are divided by the size
  double spin = 0;              // degrees a frame
  double growX = 0, growY = 0;  // of their scale, a frame
  Range scaleX{0.1, 100}, scaleY{0.1, 100};
};

// To start from, as from a plain Emitter: copy one, and change what differs.
namespace emitters {
extern const Emitter sparks, rain, flame, wisps;
}

// The layer that an emitter's particles are drawn in, on top when it is made. Removing it ends them all at
// once.
class Emitting : public Object {
 public:
  Emitting() = default;
  Emitting(const Object& object) : Object(object) {}

  const Emitting& start() const;                   // for the first time one period from now
  const Emitting& pause() const;                   // no new ones
  const Emitting& fire() const;                    // once, at once
  const Emitting& from(double x, double y) const;  // where new ones begin
  int count() const;                               // that live now
};
Emitting emitter(Emitter how);

}  // namespace engine
