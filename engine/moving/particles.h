// Particle emitters, for sparks, rain, flames or wisps. An `EmitterSettings` is plain data that describes the
// effect.
//
//   EmitterSettings fire = emitters::flame;
//   fire.x = 300, fire.y = 500;
//   emitter(fire).start();
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Range {  // both ends included
  double from = 0, to = 0;
  Range(double both) : from(both), to(both) {}
  Range(double from, double to) : from(from), to(to) {}
};

// Where a particle has vanished: the argument of `EmitterSettings::died`.
struct Particle {
  double x = 0, y = 0;
};

struct EmitterSettings {
  int count = 1;     // particles per emission
  Ms every = 500ms;  // the interval between emissions

  // Where the particles start: at a point, around it (at a distance from 1 unit to `ring`), or anywhere in a
  // rectangle.
  double x = centreX, y = centreY;
  double ring = 0;
  std::optional<Box> within{};

  // What they look like: discs of `radius`, glows, or pictures.
  double radius = 4;
  bool glows = false;
  Path picture{};
  // The size of a glow or a picture. If `height` is 0, the height is the same as the width.
  Range width = 0, height = 0;
  double rotation = 0;                 // at the start
  std::vector<Colour> colours{white};  // one of them at random
  std::vector<Colour> laterColours{};  // fades to one of these within `recolour`
  Ms recolour = 200ms;
  Blend blend = Blend::normal;

  // How their opacity changes: they fade in to `alpha`, wait, and fade to `endAlpha` during `life`.
  double startAlpha = 0, alpha = 1, endAlpha = 0;
  Ms fadeIn = 0ms, wait = 0ms, life = 1000ms;
  std::function<void(Particle)> died{};

  // How they move, in units per frame (60 per second).
  double speed = 0;
  Range direction = 90;              // at random; in degrees, 0 is right and 90 is up
  std::vector<double> directions{};  // if set, particles take these in turn instead of `direction`
  double stray = 0;                  // the initial speed varies at random by up to this, on each axis
  double gravityX = 0, gravityY = 0;
  double gather = 0;  // accelerates them towards the emitter's x, by this fraction of the distance
  // Divides gravity and `gather` by the size of each particle, so that small particles accelerate faster than
  // large ones.
  bool lightWhenSmall = false;
  double spin = 0;              // degrees per frame
  double growX = 0, growY = 0;  // change of scale per frame
  Range scaleX{0.1, 100}, scaleY{0.1, 100};
};

// Presets: copy one and change what differs.
namespace emitters {
extern const EmitterSettings sparks, rain, flame, wisps;
}

// An emitter: the layer in which its particles are drawn, created on top. Removing it also removes all
// particles.
class ParticleEmitter : public Object {
 public:
  ParticleEmitter() = default;
  ParticleEmitter(const Object& object) : Object(object) {}

  const ParticleEmitter& start() const;                   // first emission after one interval
  const ParticleEmitter& pause() const;                   // existing particles continue
  const ParticleEmitter& fire() const;                    // one emission, immediately
  const ParticleEmitter& from(double x, double y) const;  // where new particles start
  int count() const;                                      // of existing particles
};
ParticleEmitter emitter(EmitterSettings settings);

}  // namespace engine
