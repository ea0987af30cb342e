// Saves what the engine can show besides pictures and texts, each as six moments of a small scene, to look
// at: ability_strips FOLDER [SCENE]
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "engine/engine.h"
#include "engine/moving/particles.h"
#include "engine/moving/physics.h"
#include "engine/paint/surface.h"
#include "engine/stage/node.h"

using namespace engine;

namespace {

void pass(Ms time) {
  for (auto frames = std::lround(time / 1s * 60); frames > 0; --frames) passFrame(1000ms / 60.0);
}

void ground(Colour colour) { rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(colour); }

constexpr Colour night{0.1, 0.1, 0.25}, paper{0.98, 0.96, 0.9};

void fireworks() {
  ground(night);
  Emitter shell = emitters::sparks, burst = emitters::sparks, flash = emitters::sparks;
  burst.count = 6, burst.fadeIn = 300ms, burst.directions = {0, 60, 120, 180, 240, 300}, burst.stray = 0.4;
  burst.gravityY = 0.05;
  flash.radius = 10, flash.startAlpha = 1, flash.fadeIn = 0ms, flash.life = 300ms, flash.speed = 0;
  flash.growX = flash.growY = 0.2;
  shell.y = 668, shell.radius = 4, shell.wait = 500ms, shell.life = 100ms;
  shell.speed = 15, shell.direction = {60, 120}, shell.gravityY = 0.2;
  shell.colours = burst.colours = flash.colours = {{0, 1, 0}};
  shell.died = [bursts = emitter(burst), flashes = emitter(flash)](Particle at) {
    bursts.from(at.x, at.y).fire();
    flashes.from(at.x, at.y).fire();
  };
  emitter(shell).start();
  pass(1s);
}

void rain() {
  ground({0.35, 0.45, 0.6});
  Emitter drop = emitters::rain, splash = emitters::rain;
  drop.glows = splash.glows = true;
  drop.rotation = 10;
  splash.within.reset();
  splash.width = 20, splash.height = 5, splash.wait = 0ms, splash.life = 100ms, splash.speed = 0,
  splash.growX = 1;
  drop.died = [splashes = emitter(splash)](Particle at) { splashes.from(at.x, at.y).fire(); };
  emitter(drop).start();
  pass(300ms);
}

void lights() {
  ground(night);
  Emitter fire = emitters::flame, magic = emitters::wisps, star;
  fire.x = 200, fire.y = 550;
  magic.x = 530, magic.y = 600;
  star.x = 850, star.y = 350, star.ring = 120, star.count = 3, star.every = 100ms, star.fadeIn = 200ms,
  star.life = 500ms;
  star.glows = true, star.width = {30, 60};
  for (auto& each : {fire, magic, star}) emitter(each).start();
}

void balloons() {
  ground({0.8, 0.93, 0.97});
  startPhysics(0, 0);
  Body full{.density = 0, .friction = 0, .bounce = 1}, wall = full;
  wall.still = true, full.radius = 50;
  for (auto [x, y, width, height] :
       {std::array{520, 170, 834, 5}, {520, 679, 834, 5}, {100, 342, 5, 684}, {939, 342, 5, 684}})
    addBody(rectangle(width, height).at(x, y).fill(Colour{0.3, 0.5, 0.6}), wall);
  for (int i = 0; i < 10; ++i) {
    Object balloon = circle(50).at(random(200, 900), 442).fill(Colour{0.9, i / 10.0, 0.4}).stroke(white, 4);
    addBody(balloon, full);
    int sign = random(0, 1) ? 1 : -1;
    setSpeed(balloon, {.x = double(sign * random(50, 100)), .y = double(sign * random(50, 100))});
  }
}

void blocks() {
  ground({0.8, 0.93, 0.97});
  startPhysics();
  addBody(rectangle(1000, 20).at(512, 640).fill(Colour{0.4, 0.6, 0.4}), {.still = true});
  addBody(rectangle(400, 10).at(300, 400).rotation(20).fill(Colour{0.4, 0.6, 0.4}), {.still = true});
  for (int i = 0; i < 24; ++i) {
    double side = random(30, 70);
    Colour colour{0.9, i / 24.0, 0.3};
    if (i % 2)
      addBody(rectangle(side, side).at(200 + i * 25, -i * 40).fill(colour));
    else
      addBody(circle(side / 2).at(200 + i * 25, -i * 40).fill(colour).stroke(white, 3),
              {.radius = side / 2, .bounce = 0.6});
  }
  pass(500ms);
}

struct Scene {
  const char* name;
  void (*build)();
  Ms between = 300ms;
};
const Scene scenes[] = {
    {"fireworks", fireworks, 150ms}, {"rain", rain, 50ms},      {"lights", lights, 500ms},
    {"balloons", balloons, 2000ms},  {"blocks", blocks, 500ms},
};

Bytes strip(const Scene& scene) {
  constexpr int across = 3, down = 2;
  Pixels all;
  for (int i = 0; i < across * down; ++i) {
    if (i) pass(scene.between);
    Pixels moment = screenPixels(0.6);
    if (all.rgba.empty()) {
      all.width = across * (moment.width + 4), all.height = down * (moment.height + 4);
      all.rgba.assign(std::size_t(all.width) * all.height, ~0u);
    }
    for (int y = 0; y < moment.height; ++y)
      std::copy_n(&moment.rgba[std::size_t(y) * moment.width], moment.width,
                  &all.rgba[std::size_t(i / across * (moment.height + 4) + y) * all.width +
                            std::size_t(i % across) * (moment.width + 4)]);
  }
  return pngOf(all);
}

}  // namespace

int main(int count, char** given) {
  if (count < 2) return std::cerr << "ability_strips FOLDER [SCENE]\n", 1;
  std::filesystem::path folder = given[1],
                        beside = std::filesystem::temp_directory_path() / "storymint-gallery";
  std::filesystem::create_directories(folder);
  setFolders({folder, beside / "documents", beside / "caches", beside / "temporary"});
  seedRandom(5);
  for (const Scene& scene : scenes) {
    if (count > 2 && std::string(scene.name) != given[2]) continue;
    scene.build();
    std::ofstream(folder / (scene.name + ".png"s)) << strip(scene);
    std::cout << (folder / (scene.name + ".png"s)).string() << "\n";
    stopPhysics();
    while (stage().highest) stage().highest->remove();
  }
}
