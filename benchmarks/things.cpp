// Many things at once: particles, falling bodies, and strokes in a drawing.
#include <cmath>
#include <fstream>

#include "benchmarks/support.h"
#include "engine/engine.h"
#include "engine/moving/particles.h"
#include "engine/moving/physics.h"
#include "engine/paint/surface.h"
#include "engine/stage/drawing.h"

using namespace engine;

static void paint() { screenPixels(); }
static void advance() { runFrame(1000ms / 60.0); }

static double ownMegabytes() {
  std::ifstream status("/proc/self/status");
  double kilobytes = 0;
  for (std::string word; status >> word;)
    if (word == "RssAnon:") status >> kilobytes;
  return kilobytes / 1024;
}

int main() {
  std::vector<Measurement> measurements;
  double still = medianTime(50, paint);

  EmitterSettings snow;
  snow.count = 50;
  snow.every = 50ms;
  snow.life = 5s;
  snow.within = Box{0, 0, canvasWidth, canvasHeight};
  snow.glows = true;
  snow.width = {5, 15};
  snow.speed = 1;
  snow.direction = {0, 359};
  snow.spin = 1;
  ParticleEmitter falling = emitter(snow);
  falling.start();
  for (int i = 0; i < 400; ++i) advance();
  if (std::abs(falling.count() - 5000) > 100) {
    std::puts("There are no 5,000 particles.");
    return 1;
  }
  measurements.push_back({"5,000 particles: a frame, not painted", medianTime(200, advance), 1, "ms"});
  measurements.push_back({"5,000 particles: painting them", medianTime(50, paint) - still, 10, "ms"});
  falling.remove();

  startPhysics();
  for (auto [x, y, width, height] : {std::array{512, 680, 1024, 10}, {0, 342, 10, 684}, {1024, 342, 10, 684}})
    addBody(rectangle(width, height).at(x, y), {.still = true});
  std::vector<Object> balls;
  for (int i = 0; i < 200; ++i) {
    balls.push_back(circle(15).at(30 + i % 30 * 32, 30 + i / 30 * 40));
    addBody(balls.back(), {.radius = 15, .bounce = 0.5});
  }
  measurements.push_back(
      {"200 bodies that fall into a heap: a frame, not painted", medianTime(120, advance), 2, "ms"});
  stopPhysics();
  for (auto& ball : balls) ball.remove();

  Drawing layer = drawing(canvasWidth, canvasHeight).at(centreX, centreY);
  int drawn = 0;
  auto scribble = [&](int strokes) {
    auto pointOf = [](int i) {
      return std::pair(512 + 500 * std::sin(i * 0.07), 342 + 330 * std::sin(i * 0.0911));
    };
    for (; strokes > 0; --strokes, ++drawn) {
      auto [x1, y1] = pointOf(drawn);
      auto [x2, y2] = pointOf(drawn + 1);
      Pen pen{.width = 18, .colour = {drawn % 7 / 7.0, drawn % 11 / 11.0, 0.5}, .erases = drawn % 1000 > 900};
      layer.stroke(x1, y1, x2, y2, pen).dot(x2, y2, pen);
    }
  };
  while (drawn < 20000) {
    scribble(100);
    paint();
  }
  double before = ownMegabytes();
  while (drawn < 120000) {
    scribble(100);
    paint();
  }
  measurements.push_back(
      {"100,000 strokes and dots in a drawing: memory for them", ownMegabytes() - before, 1, "MB"});
  auto paintTwoMore = [&] {
    scribble(2);
    paint();
  };
  measurements.push_back(
      {"with them, a frame that paints two more", medianTime(100, paintTwoMore) - still, 5, "ms"});
  return printTable("Things by the thousand", measurements);
}
