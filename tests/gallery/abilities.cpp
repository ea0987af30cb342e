// Shows what the engine can do, such as particles, physics, filters and masks. For each scene below, this
// program saves a picture with six moments of the scene. Its command line:
// ability_strips RESOURCES FOLDER [SCENE]
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "engine/engine.h"
#include "engine/moving/particles.h"
#include "engine/moving/physics.h"
#include "engine/paint/save.h"
#include "engine/stage/drawing.h"
#include "engine/stage/node.h"
#include "engine/stage/sprite.h"
#include "tests/gallery/strip.h"

using namespace engine;

namespace {

// Runs whole frames of 1/60 s, rounded to the nearest count: 300 ms gives 18 frames and 50 ms
// gives 3. A time of zero, or one that rounds to zero, runs none.
void advance(Ms time) {
  for (auto frames = std::lround(time / 1s * 60); frames > 0; --frames) runFrame(1000ms / 60.0);
}

void fillBackground(Colour colour) { rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(colour); }

constexpr Colour night{0.1, 0.1, 0.25}, paper{0.98, 0.96, 0.9};

// Three emitters work as a chain: when a shell's particle dies, its `died` callback fires the
// burst and the flash at that place.
void fireworks() {
  fillBackground(night);
  // All three are copies of one preset, so a setting that isn't changed below keeps the preset's
  // value.
  EmitterSettings shell = emitters::sparks, burst = emitters::sparks, flash = emitters::sparks;
  burst.count = 6, burst.fadeIn = 300ms, burst.directions = {0, 60, 120, 180, 240, 300}, burst.stray = 0.4;
  burst.gravityY = 0.05;
  flash.radius = 10, flash.startAlpha = 1, flash.fadeIn = 0ms, flash.life = 300ms, flash.speed = 0;
  flash.growX = flash.growY = 0.2;
  shell.y = 668, shell.radius = 4, shell.wait = 500ms, shell.life = 100ms;
  shell.speed = 15, shell.direction = {60, 120}, shell.gravityY = 0.2;
  shell.colours = burst.colours = flash.colours = {{0, 1, 0}};
  // The callback keeps the two emitters by value, because particles go on dying after this
  // function has returned and its local variables are gone.
  shell.died = [bursts = emitter(burst), flashes = emitter(flash)](Particle at) {
    bursts.from(at.x, at.y).fire();
    flashes.from(at.x, at.y).fire();
  };
  emitter(shell).start();
  // These 60 frames run before main starts to take the strip, so the strip begins in the middle of
  // the show.
  advance(1s);
}

void rain() {
  fillBackground({0.35, 0.45, 0.6});
  EmitterSettings drop = emitters::rain, splash = emitters::rain;
  drop.glows = splash.glows = true;
  drop.rotation = 10;
  // The copied rain settings bring a `within` along. Only the splash gives it up; the drop keeps
  // it.
  splash.within.reset();
  splash.width = 20, splash.height = 5, splash.wait = 0ms, splash.life = 100ms, splash.speed = 0,
  splash.growX = 1;
  drop.died = [splashes = emitter(splash)](Particle at) { splashes.from(at.x, at.y).fire(); };
  emitter(drop).start();
  advance(300ms);
}

void lights() {
  fillBackground(night);
  // `star` starts from the default settings, not from a preset, so it needs more of its own values
  // than the other two.
  EmitterSettings fire = emitters::flame, magic = emitters::wisps, star;
  fire.x = 200, fire.y = 550;
  magic.x = 530, magic.y = 600;
  star.x = 850, star.y = 350, star.ring = 120, star.count = 3, star.every = 100ms, star.fadeIn = 200ms,
  star.life = 500ms;
  star.glows = true, star.width = {30, 60};
  for (auto& each : {fire, magic, star}) emitter(each).start();
}

void balloons() {
  fillBackground({0.8, 0.93, 0.97});
  startPhysics(0, 0);
  // The wall is copied before the radius is set, so it shares friction and bounce with the
  // balloons but has no radius. The radius of 50 must match the circles drawn below.
  Body full{.density = 0, .friction = 0, .bounce = 1}, wall = full;
  wall.still = true, full.radius = 50;
  // Each row is centre x, centre y, width and height. The four thin walls form a closed frame,
  // about from 100 to 939 across and from 170 to 679 down.
  for (auto [x, y, width, height] :
       {std::array{520, 170, 834, 5}, {520, 679, 834, 5}, {100, 342, 5, 684}, {939, 342, 5, 684}})
    addBody(rectangle(width, height).at(x, y).fill(Colour{0.3, 0.5, 0.6}), wall);
  for (int i = 0; i < 10; ++i) {
    Object balloon = circle(50).at(random(200, 900), 442).fill(Colour{0.9, i / 10.0, 0.4}).stroke(white, 4);
    addBody(balloon, full);
    // One sign serves both parts of the speed, so a balloon sets off either to the lower right or
    // to the upper left.
    int sign = random(0, 1) ? 1 : -1;
    setSpeed(balloon, {.x = double(sign * random(50, 100)), .y = double(sign * random(50, 100))});
  }
}

void blocks() {
  fillBackground({0.8, 0.93, 0.97});
  startPhysics();
  addBody(rectangle(1000, 20).at(512, 640).fill(Colour{0.4, 0.6, 0.4}), {.still = true});
  addBody(rectangle(400, 10).at(300, 400).rotation(20).fill(Colour{0.4, 0.6, 0.4}), {.still = true});
  // The shapes start above the canvas, each 40 higher and 25 further right than the one before, so
  // they drop in one after another: number 0 at (200, 0), number 23 at (775, -920).
  for (int i = 0; i < 24; ++i) {
    double side = random(30, 70);
    Colour colour{0.9, i / 24.0, 0.3};
    // Odd numbers become squares, even ones circles. A circle's body gets the radius it is drawn
    // with, side / 2.
    if (i % 2)
      addBody(rectangle(side, side).at(200 + i * 25, -i * 40).fill(colour));
    else
      addBody(circle(side / 2).at(200 + i * 25, -i * 40).fill(colour).stroke(white, 3),
              {.radius = side / 2, .bounce = 0.6});
  }
  advance(500ms);
}

const Path house = "assets/title_page.png";

// Saves a group as a picture, for scenes that need a file.
Path saved(const char* name, const Group& group, SaveOptions how = {}) {
  Path file = temporary / name;
  if (!savePicture(group, file, how)) throw std::runtime_error("The picture wasn't saved");
  // Only the file is wanted. If the group stayed on the stage, it would show up in the scene's
  // pictures.
  group.remove();
  return file;
}

// Stacks twenty faint circles with radii from 48 down to 10. The rim has one layer with alpha
// 0.12, while the middle has all twenty, which add up to about 1 - 0.88^20 = 0.92. This makes the
// edge soft.
Path softBrush() {
  Group brush = group();
  for (int i = 1; i <= 20; ++i) circle(50 - 2 * i).at(100, 100).alpha(0.12).into(brush);
  // The area is 100 by 100 around the circles' centre, so the largest one, with radius 48, fits
  // with 2 to spare on each side.
  return saved("brush.png", brush, {.area = Box{50, 50, 150, 150}});
}

// Draws strokes above a picture. Then a hard and a soft eraser remove strokes, but not the picture.
void scribble() {
  fillBackground(paper);
  picture(house).at(centreX, centreY).alpha(0.5);
  Drawing layer = drawing(canvasWidth, canvasHeight).at(centreX, centreY);
  // `i` belongs to the lambda and keeps its value between calls, which is why the lambda is
  // mutable.
  every(20ms, [=, i = 0]() mutable {
    auto at = [](double t) { return std::pair(512 + 400 * std::sin(t), 342 + 250 * std::sin(1.3 * t + 1)); };
    auto [x1, y1] = at(i * 0.08);
    // The increment makes the end of this stroke the start of the next, so the strokes join into
    // one curve.
    auto [x2, y2] = at(++i * 0.08);
    layer.stroke(x1, y1, x2, y2, {.width = 24, .colour = {0.9, i % 100 / 100.0, 0.4}});
    // From the 101st call on, about two seconds in, the hard eraser also moves right by 6 per
    // call, starting at x = 106.
    if (i > 100) layer.dot(i * 6 - 500, 200, {.width = 60, .erases = true});
  });
  // softBrush() runs now, while the lambda is made, and not two seconds later. Its group has left
  // the stage before the first picture is taken.
  after(2s, [=, brush = softBrush()] {
    for (int i = 0; i < 5; ++i)
      layer.add(picture(brush).at(200 + i * 150, 500).scale(1.5).blend(Blend::erase));
  });
}

// A picture is covered by a drawing that shows only its edges. Erasing the drawing reveals the picture.
void magic() {
  fillBackground(paper);
  picture(house).at(centreX, centreY).scale(0.8);
  Drawing cover = drawing(canvasWidth, canvasHeight).at(centreX, centreY);
  // Place and scale must equal those of the picture beneath, or the edges wouldn't lie on its
  // outlines.
  cover.add(picture(house).at(centreX, centreY).scale(0.8).filter(Filter::edges));
  Path brush = softBrush();
  every(20ms, [=, i = 0]() mutable {
    ++i;
    // The eraser works in rows, like writing. The integer division i * 9 / 700 counts the finished
    // rows, each 90 lower: for i = 80, 720 gives x = 150 + 20 = 170 and y = 150 + 90 = 240.
    cover.add(picture(brush).at(150 + i * 9 % 700, 150 + i * 9 / 700 * 90).blend(Blend::erase));
  });
}

void filters() {
  fillBackground(paper);
  struct {
    Filter filter;
    double strength;
  } all[] = {{Filter::none, 1},
             {Filter::blur, 12},
             {Filter::edges, 1},
             {Filter::emboss, 0.2},
             {Filter::darken, 0.4}};
  for (int i = 0; auto& [filter, strength] : all) {
    // Three pictures fit in a row: number 4 is in column 1 of row 1, at (512, 510).
    picture(house).at(180 + i % 3 * 332, 180 + i / 3 * 330).scale(0.3).filter(filter, strength);
    ++i;
  }
  // Fills the sixth place, which the table leaves free, and chains two filters on one picture.
  picture(house).at(180 + 2 * 332, 180 + 330).scale(0.3).filter(Filter::darken, 0.4).filter(Filter::blur, 12);
}

void blending() {
  for (int i = 0; i < 4; ++i) {
    rectangle(256, canvasHeight).at(128 + i * 256, centreY).fill(Gradient{{0.2, 0.5, 0.9}, {1, 0.8, 0.3}});
    auto spot = [&](double x, double y, Colour colour) {
      // `Blend(i)` takes the modes by number, so the order of the enum decides which column shows
      // which mode.
      circle(80).at(128 + i * 256 + x, centreY + y).fill(colour).blend(Blend(i)).alpha(0.8);
    };
    // The centres are 100 to 112 apart and the radius is 80, so each spot overlaps both others and
    // the background.
    spot(0, -60, {1, 0.2, 0.2}), spot(-50, 40, {0.2, 1, 0.2}), spot(50, 40, {0.2, 0.2, 1});
  }
}

// A masked group within a masked group, with a drawing inside; the inner mask grows and shrinks.
void masks() {
  fillBackground(paper);
  Group shape = group();
  // The square sets the size of the saved picture. The bars stay inside it at any angle, since
  // their corners are about 168 from the centre.
  rectangle(400, 400).at(200, 200).fill(black).into(shape);
  for (int i = 0; i < 3; ++i) rectangle(320, 100).at(200, 200).rotation(i * 60).into(shape);
  Path star = saved("star.png", shape);
  Group window = group(), inside = group();
  window.at(centreX, centreY);
  window.mask(star, 0, 0, 1.5, 1.5);
  inside.into(window);
  inside.mask(star, 60, 0, 1, 1);
  // `toBack` is needed because `inside` is already in the window, and the rectangle would
  // otherwise cover it.
  rectangle(canvasWidth, canvasHeight).fill(Colour{0.5, 0.7, 0.9}).into(window).toBack();
  picture(house).into(inside);
  Drawing layer = drawing(600, 400).into(inside);
  for (int i = 0; i < 30; ++i)
    layer.stroke(i * 20, 0, 600 - i * 20, 400, {.width = 4, .colour = {1, 0.3, 0.3}});
  // Both moves take 2 s, and six moments 350 ms apart cover about that time.
  move(inside, {.maskXScale = 2, .maskYScale = 2}, 2s, {.easing = thereAndBack});
  move(window, {.rotation = 60}, 2s);
}

void sprites() {
  fillBackground(paper);
  Group sheet = group();
  // Draws a sheet of four by two cells, each 100 by 100, which is the frame size given to `sprite`
  // below. The circles grow from 10 to 45, so the order of the frames can be seen.
  for (int i = 0; i < 8; ++i) {
    double x = 50 + i % 4 * 100, y = 50 + i / 4 * 100;
    rectangle(100, 100).at(x, y).fill(Colour{0.3, i / 8.0, 0.9}).into(sheet);
    circle(10 + i * 5).at(x, y).fill(Colour{1, 1 - i / 8.0, 0.3}).into(sheet);
  }
  Path file = saved("sheet.png", sheet);
  picture(file).at(220, 130);
  Sprite big = sprite(file, 100, 100).at(600, 130).scale(2);
  big.play({.time = 1600ms});
  Sprite turning = sprite(file, 100, 100).at(850, 130).rotation(20).scale(1.5);
  turning.play({.frames = {8, 1}, .time = 400ms});
  // Frames count from 1, so the loop shows 1 to 8, standing still.
  for (int i = 0; i < 8; ++i) Sprite(sprite(file, 100, 100).at(100 + i * 110.5, 450.5)).frame(i + 1);
}

// `name` is both the scene's name on the command line and its file name. `between` is the time
// from one moment to the next; scenes without movement keep the default.
struct Scene {
  const char* name;
  void (*build)();
  Ms between = 300ms;
};
const Scene scenes[] = {
    {"fireworks", fireworks, 150ms}, {"rain", rain, 50ms},        {"lights", lights, 500ms},
    {"balloons", balloons, 2000ms},  {"blocks", blocks, 500ms},   {"scribble", scribble, 500ms},
    {"magic", magic, 800ms},         {"filters", filters},        {"blending", blending},
    {"masks", masks, 350ms},         {"sprites", sprites, 200ms},
};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return std::cerr << "ability_strips RESOURCES FOLDER [SCENE]\n", 1;
  std::filesystem::path resources = argv[1], folder = argv[2];
  std::filesystem::path dataFolder = std::filesystem::temp_directory_path() / "storymint-gallery";
  std::filesystem::create_directories(folder);
  // The folders must be set before a scene is built, since `saved` writes to the temporary one.
  setFolders({resources, dataFolder / "documents", dataFolder / "caches", dataFolder / "temporary"});
  // A fixed seed repeats the same pictures on each run. The scenes share one sequence, so a scene
  // run alone can get other numbers than in a full run.
  seedRandom(5);
  for (const Scene& scene : scenes) {
    if (argc > 3 && std::string(scene.name) != argv[3]) continue;
    scene.build();
    std::ofstream(folder / (scene.name + ".png"s)) << strip(3, 2, [&] { advance(scene.between); });
    std::cout << (folder / (scene.name + ".png"s)).string() << "\n";
    // Clears up for the next scene: physics ends first, then the stage is emptied from the top.
    stopPhysics();
    while (stage().highest) stage().highest->remove();
  }
}
