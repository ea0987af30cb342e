#include "engine/moving/particles.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/node.h"

using namespace engine;

namespace {

// Records what is painted.
class RecordingPainter : public Painter {
 public:
  struct Seen {
    double x, y, width, height;
    Colour colour;
    Blend blend;
  };
  std::vector<Seen> all;

  void picture(Source& source, const Matrix& transform, Colour tint, Blend blend, const Box*) override {
    record(transform, source.width, source.height, tint, blend);
  }
  void shape(const Shape& shape, const Matrix& transform, double alpha, Blend blend) override {
    Colour colour = shape.fill.from;
    colour.a = alpha;
    record(transform, shape.width, shape.height, colour, blend);
  }
  void pushMask(Source*, double, double, const Matrix&) override {}
  void popMask() override {}
  void paintInto(Source&, const std::function<void()>&) override {}
  Source::Resolution canvasResolution() const override { return {}; }

 private:
  void record(const Matrix& transform, double width, double height, Colour colour, Blend blend) {
    auto [x, y] = transform(width / 2, height / 2);
    all.push_back({x, y, width * std::hypot(transform.a, transform.b),
                   height * std::hypot(transform.c, transform.d), colour, blend});
  }
};

std::vector<RecordingPainter::Seen> look(const Object& object) {
  RecordingPainter painter;
  paintNode(painter, *object.node(), {}, 1);
  return painter.all;
}

class Particles : public testing::Test {
 protected:
  Particles() { seedRandom(1); }
  ~Particles() override {
    while (stage().highest) stage().highest->remove();
    EXPECT_EQ(timeUntilDue(), std::nullopt) << "something still runs";
  }
  static void advance(Ms time) {
    for (int frames = int(std::lround(time / 1s * 60)); frames > 0; --frames) runFrame(1000ms / 60.0);
  }
};

TEST_F(Particles, FireworksBurstWhereTheShellDied) {
  constexpr Colour green{0, 1, 0};
  EmitterSettings mortar = emitters::sparks, explosion = emitters::sparks, pop = emitters::sparks;
  mortar.colours = explosion.colours = pop.colours = {green};

  explosion.count = 6, explosion.radius = 3, explosion.fadeIn = 300ms, explosion.life = 1s;
  explosion.speed = 2, explosion.directions = {0, 60, 120, 180, 240, 300}, explosion.stray = 0.4;
  explosion.gravityY = 0.05;
  pop.radius = 10, pop.startAlpha = 1, pop.fadeIn = 0ms, pop.life = 300ms, pop.speed = 0;
  pop.growX = pop.growY = 0.2;
  ParticleEmitter bursts = emitter(explosion), pops = emitter(pop);

  mortar.x = 512, mortar.y = 668, mortar.radius = 4, mortar.fadeIn = 100ms, mortar.wait = 500ms,
  mortar.life = 100ms;
  mortar.speed = 15, mortar.direction = {60, 120}, mortar.gravityY = 0.2;
  std::vector<std::pair<Ms, Particle>> deaths;
  mortar.died = [&, bursts, pops](Particle particle) {
    deaths.emplace_back(now(), particle);
    bursts.from(particle.x, particle.y).fire();
    pops.from(particle.x, particle.y).fire();
  };
  ParticleEmitter mortars = emitter(mortar);
  Ms begun = now();
  mortars.start();

  advance(500ms);
  ASSERT_EQ(mortars.count(), 1);
  advance(350ms);
  auto shell = look(mortars).at(0);
  EXPECT_LT(shell.y, 668 - 15 * 0.86 * 20 + 0.2 * 20 * 20 / 2 + 20) << "20 frames up";
  EXPECT_EQ(shell.colour, green);
  EXPECT_NEAR(shell.width, 8, 0.01);
  advance(350ms);
  ASSERT_EQ(deaths.size(), 1u);
  auto& [moment, shellEnd] = deaths[0];
  EXPECT_NEAR((moment - begun) / 1ms, 1200, 0.01);
  ASSERT_EQ(bursts.count(), 6);
  ASSERT_EQ(pops.count(), 1);
  EXPECT_NEAR(look(pops)[0].x, shellEnd.x, 0.01);
  EXPECT_NEAR(look(pops)[0].y, shellEnd.y, 0.01);
  advance(150ms);
  EXPECT_NEAR(look(pops)[0].width, 20 * (1 + 9 * 0.2), 0.01);
  double sumX = 0;
  for (auto& spark : look(bursts)) {
    EXPECT_NEAR(std::hypot(spark.x - shellEnd.x, spark.y - shellEnd.y), 9 * 2, 9 * 0.6 + 3);
    sumX += spark.x - shellEnd.x;
  }
  EXPECT_NEAR(sumX / 6, 0, 4) << "to all sides";
  mortars.pause();
  advance(4s);
  EXPECT_EQ(mortars.count() + bursts.count() + pops.count(), 0);
}

TEST_F(Particles, EveryRaindropEndsInASplash) {
  EmitterSettings splash = emitters::rain;
  splash.within.reset();
  splash.width = 20, splash.height = 5, splash.wait = 0ms, splash.life = 100ms, splash.speed = 0;
  splash.growX = 1, splash.scaleX = {0.1, 30};
  splash.glows = true;
  ParticleEmitter splashes = emitter(splash);
  EmitterSettings drops = emitters::rain;
  drops.glows = true;
  drops.rotation = 10;
  int landed = 0;
  drops.died = [&, splashes](Particle particle) {
    ++landed;
    EXPECT_TRUE(particle.y > 300 && particle.y < 600) << particle.y;
    splashes.from(particle.x, particle.y).fire();
  };
  ParticleEmitter rain = emitter(drops);
  rain.start();
  advance(1s);
  EXPECT_NEAR(rain.count(), 475, 2) << "one a millisecond, each for 475 ms";
  EXPECT_NEAR(landed, 525, 2);
  EXPECT_NEAR(splashes.count(), 100, 2);
  auto drop = look(rain)[200];
  EXPECT_NEAR(drop.colour.a, 0.5, 0.01);
  EXPECT_TRUE(drop.height >= 70 && drop.height <= 90);
  rain.remove();
  splashes.remove();
  EXPECT_EQ(rain.count(), 0);
}

TEST_F(Particles, EmittersKeepTheirCountAndArea) {
  EmitterSettings fire = emitters::flame, magic = emitters::wisps, star;
  fire.x = 300, fire.y = 500;
  star.count = 3, star.every = 100ms, star.ring = 120, star.fadeIn = 200ms, star.life = 500ms;
  star.x = 700, star.y = 300, star.glows = true, star.width = {30, 60};
  ParticleEmitter flame = emitter(fire), wisps = emitter(magic), sparkle = emitter(star);
  for (auto& each : {flame, wisps, sparkle}) each.start();
  advance(5s);
  EXPECT_NEAR(flame.count(), 100, 3);
  EXPECT_NEAR(wisps.count(), 2300 / 30, 2);
  EXPECT_NEAR(sparkle.count(), 21, 3);

  double highest = 500, furthest = 0;
  for (auto& particle : look(flame)) {
    highest = std::min(highest, particle.y), furthest = std::max(furthest, std::abs(particle.x - 300));
    EXPECT_EQ(particle.blend, Blend::add);
  }
  EXPECT_TRUE(highest < 350 && highest > 0) << highest;
  EXPECT_LT(furthest, 60);
  EXPECT_NEAR(look(flame)[0].colour.b, 10 / 255.0, 0.001)
      << "the oldest has turned from blue to yellow or orange";
  for (auto& particle : look(wisps))
    EXPECT_LT(std::abs(particle.x - 512), 200) << "they gather above their point";
  for (auto& particle : look(sparkle)) EXPECT_LE(std::hypot(particle.x - 700, particle.y - 300), 120.01);

  flame.remove();
  EXPECT_EQ(flame.count(), 0);
  flame.start().fire();
  EXPECT_EQ(flame.count(), 0);
}

}  // namespace
