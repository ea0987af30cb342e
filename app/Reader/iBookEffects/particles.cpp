// Particle effects: sparks, rain, flames and lights. Fireworks and rain have no effect name yet, so books
// can't use them.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

ParticleEmitter add(EmitterSettings options, Run& run) { return run.add(emitter(std::move(options))); }

// Takes the options by value, so the presets in `emitters` stay unchanged when the book's position
// replaces theirs. Without an x or y in the book, the preset's own value stays.
void startEmitter(EmitterSettings options, const Effect& effect, Run& run) {
  options.x = effect.number("x", options.x);
  options.y = effect.number("y", options.y);
  add(std::move(options), run).start();
}

}  // namespace

void flame(const Effect& effect, Run& run) { startEmitter(emitters::flame, effect, run); }
void wisps(const Effect& effect, Run& run) { startEmitter(emitters::wisps, effect, run); }

void sparkle(const Effect& effect, Run& run) {
  startEmitter({.count = 3,
                .every = 100ms,
                .ring = 120,
                .picture = "Reader/Textures/sparkle_particle.png",
                .width = {30, 60},
                .colours = {{1, 1, 250 / 255.0}},
                .fadeIn = 200ms,
                .life = 500ms},
               effect, run);
}

// Shells rise from the bottom edge, and each bursts into six sparks.
void fireworks(const Effect&, Run& run) {
  // Three separate copies of one preset, so only the differences are set below.
  EmitterSettings mortar = emitters::sparks, explosion = emitters::sparks, pop = emitters::sparks;
  mortar.colours = explosion.colours = pop.colours = {{0, 1, 0}};
  explosion.count = 6;
  explosion.fadeIn = 300ms;
  // One direction for each of the six sparks, 60 degrees apart, so that they cover the full
  // circle.
  explosion.directions = {0, 60, 120, 180, 240, 300};
  explosion.stray = 0.4;
  explosion.gravityY = 0.05;
  pop.radius = 10;
  pop.startAlpha = 1;
  pop.fadeIn = 0ms;
  pop.life = 300ms;
  // Without speed the flash stays where the shell died, and only grows.
  pop.speed = 0;
  pop.growX = pop.growY = 0.2;
  mortar.y = 668;
  mortar.radius = 4;
  mortar.wait = 500ms;
  mortar.life = 100ms;
  mortar.speed = 15;
  mortar.direction = {60, 120};
  mortar.gravityY = 0.2;
  // Both emitters are added once, when this function is created, and all shells share them. They
  // aren't started; they only fire at the place where a shell dies.
  mortar.died = [sparks = add(explosion, run), flash = add(pop, run)](Particle at) {
    sparks.from(at.x, at.y).fire();
    flash.from(at.x, at.y).fire();
  };
  add(mortar, run).start();
}

void rainfall(const Effect&, Run& run) {
  EmitterSettings rain = emitters::rain, drop = emitters::rain;
  rain.picture = drop.picture = "Reader/Textures/generic_particle.png";
  rain.rotation = 10;
  // The splash begins as a copy of the rain, so the settings that would delay it or let it travel
  // are overridden here.
  drop.within.reset();
  drop.width = 20;
  drop.height = 5;
  drop.speed = 0;
  drop.wait = 0ms;
  drop.life = 100ms;
  drop.growX = 1;
  drop.scaleX = {0.1, 30};
  // Must be set before `add` below, which takes a copy of `rain`.
  rain.died = [splash = add(drop, run)](Particle at) { splash.from(at.x, at.y).fire(); };
  add(rain, run).start();
}

}  // namespace app::Reader::iBookEffects
