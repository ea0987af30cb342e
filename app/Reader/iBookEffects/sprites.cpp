// Sprite sheet animations. Books can't use `randomSprite`, `touchToShoot` and `bubbleTouch` yet, because
// `Reader/effect.cpp` ignores the attributes that name their sheets.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// The names of the attributes that describe a sprite sheet animation. All of its frames are in one picture.
struct SpriteAttributes {
  std::string_view sheet, width = "frameW", height = "frameH", frames = "frameNum", time = "rateTime",
                          runs = "loopNum";
  std::string_view xScale = "xScale", yScale = "yScale", rotation = "rotation";
};

Sprite add(const Effect& effect, const SpriteAttributes& attributes, Run& run) {
  Sprite figure = sprite(effectPicture(effect[attributes.sheet]), effect.number(attributes.width, 0),
                         effect.number(attributes.height, 0), toInt(effect.number(attributes.frames, 0)));
  figure.scale(effect.number(attributes.xScale, 1), effect.number(attributes.yScale, 1)).hide();
  figure.rotation(effect.number(attributes.rotation, 0));
  return run.add(figure);
}

void start(const Sprite& sprite, Sequence sequence) {
  sprite.show().toFront();
  sprite.play(sequence);
}

Sequence sequenceOf(const Effect& effect, const SpriteAttributes& attributes) {
  return {.time = effect.time(attributes.time), .runs = toInt(effect.number(attributes.runs, 0))};
}

// Returns a function that plays the sound from the start each time, or does nothing if the book names no
// sound.
std::function<void()> sound(const Effect& effect, std::string_view name, Run& run) {
  const Sound loaded = effect.has(name) ? loadSound(bookFile(effect[name])) : Sound();
  return [=, &run] {
    if (loaded) run.play(loaded);
  };
}

}  // namespace

void spriteSheet(const Effect& effect, Run& run) {
  const SpriteAttributes attributes{.sheet = "pngName"};
  const Sprite figure = add(effect, attributes, run);
  figure.at(*effect.number("x"), *effect.number("y"));
  if (effect.has("overlayPng")) {
    const bool isPlaced = effect.has("overlayPngX") && effect.has("overlayPngY");
    Object overlay = run.add(picture(effectPicture(effect["overlayPng"])));
    overlay.at(isPlaced ? effect.number("overlayPngX", 0) : 0,
               isPlaced ? effect.number("overlayPngY", 0) : 0);
    overlay.scale(effect.number("overlayPngXScale", 1), effect.number("overlayPngYScale", 1));
  }

  figure.onEnd([=] { figure.hide(); });
  auto begin = [=, runs = sequenceOf(effect, attributes), sound = sound(effect, "spriteSound", run)] {
    sound();
    figure.show();
    figure.play(runs);
  };
  if (effect.has("delay"))
    run.after(effect.time("delay"), begin);
  else
    begin();
}

// Plays the animation `loopNum` times, or endlessly for 0, each time at a random position.
void randomSprite(const Effect& effect, Run& run) {
  const SpriteAttributes attributes{.sheet = "spriteImg"};
  const Sprite figure = add(effect, attributes, run);
  const int times = toInt(effect.number("loopNum", 0));
  auto playAnywhere = [=, blast = sound(effect, "blastSound", run)] {
    blast();
    figure.at(randomBetween(*effect.number("xMin"), *effect.number("xMax")),
              randomBetween(*effect.number("yMin"), *effect.number("yMax")));
    start(figure, {.time = effect.time("rateTime"), .runs = 1});
  };
  figure.onEnd([=, played = std::make_shared<int>(1)] {
    figure.hide();
    if (times == 0 || (*played)++ < times) playAnywhere();
  });
  playAnywhere();
}

// Shows a cannon (`touchImg`). Plays the animation of a shot at once, and again whenever the cannon is
// touched. If the book also has an animation of an explosion (`blastImg`), it follows each shot.
void touchToShoot(const Effect& effect, Run& run) {
  const Object cannon = run.add(picture(effectPicture(effect["touchImg"])));
  const double x = *effect.number("touchImgX"), xScale = effect.number("xScaleTouch", 1),
               yScale = effect.number("yScaleTouch", 1);
  cannon.at(x, *effect.number("touchImgY")).scale(xScale, yScale);

  const SpriteAttributes shotAttributes{.sheet = "spriteImg"};
  const SpriteAttributes blastAttributes{"blastImg",      "blastFrameW",   "blastFrameH",
                                         "blastFrameNum", "blastRateTime", "blastLoopNum",
                                         "xScaleBlast",   "yScaleBlast",   "blastRotation"};
  const Sprite shot = add(effect, shotAttributes, run);
  shot.at(*effect.number("x"), *effect.number("y"));
  Sprite blast;
  if (effect.has("blastImg")) {
    blast = add(effect, blastAttributes, run);
    blast.at(effect.number("blastX", 0), effect.number("blastY", 0));
    blast.onEnd([=] { blast.hide(); });
  }
  addOverlay(effect, run);

  shot.onEnd([=, bomb = sound(effect, "bombSound", run)] {
    shot.hide();
    if (!blast) return;
    bomb();
    start(blast, sequenceOf(effect, blastAttributes));
  });
  auto shoot = [=, bang = sound(effect, "shootSound", run)] {
    bang();
    start(shot, sequenceOf(effect, shotAttributes));
  };
  cannon.onPress([=, kind = effect["touchEffectType"]] {
    shoot();
    if (kind == "zoomInOut") cannon.scale(xScale + 0.5, yScale + 0.5);
    if (kind == "backForth") cannon.x(x - 30);
    if (kind == "forthBack") cannon.x(x + 30);
    move(cannon, {.x = x, .xScale = xScale, .yScale = yScale}, 50ms);
  });
  cannon.swallowTouches();
  shoot();
}

// A ball that bounces around the screen, bursts when touched, and starts again.
void bubbleTouch(const Effect& effect, Run& run) {
  const SpriteAttributes attributes{.sheet = "spriteSheetName"};
  const Sprite burst = add(effect, attributes, run);
  const Object ball = run.add(picture(effectPicture(effect["pngName"])));
  startPhysics(0, 0);
  run.atEnd(stopPhysics);
  struct Wall {
    double x, y, width, height, bounce;
  };
  for (auto& [x, y, width, height, bounce] :
       {Wall{centreX, -2.5, canvasWidth, 5, 0.5}, Wall{centreX, canvasHeight + 2.5, canvasWidth, 5, 0.6},
        Wall{-2.5, centreY, 5, canvasHeight, 0.6}, Wall{canvasWidth + 2.5, centreY, 5, canvasHeight, 0.8}}) {
    const Object wall = run.add(rectangle(width, height).at(x, y));
    addBody(wall, {.still = true, .friction = 0.3, .bounce = bounce});
  }
  auto fly = [=] {
    ball.at(*effect.number("startX"), *effect.number("startY")).show().toFront();
    addBody(ball, {.radius = *effect.number("radius"), .friction = 0.4, .bounce = 0.8});
    setSpeed(ball, {double(random(-550, 250)), double(random(-550, 250)), double(random(-550, 550))});
  };
  burst.onEnd([=] {
    burst.hide();
    fly();
  });
  ball.onPress([=, &run, pop = loadSound(effect["soundName"])] {
    if (pop) run.play(pop);
    removeBody(ball);
    ball.hide();
    burst.at(ball.x(), ball.y());
    start(burst, sequenceOf(effect, attributes));
  });
  ball.swallowTouches();
  fly();
}

}  // namespace app::Reader::iBookEffects
