// Films on a page, cut from sprite sheets. No book can name the sheets of the last three yet, so only code
// can ask for them.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// The attributes that describe a film. Its frames stand in one picture.
struct Film {
  std::string_view sheet, width = "frameW", height = "frameH", frames = "frameNum", time = "rateTime",
                          runs = "loopNum";
  std::string_view xScale = "xScale", yScale = "yScale", rotation = "rotation";
};

Sprite add(const Effect& effect, const Film& film, Run& run) {
  Sprite made = sprite(effectPicture(effect[film.sheet]), effect.number(film.width, 0),
                       effect.number(film.height, 0), whole(effect.number(film.frames, 0)));
  made.scale(effect.number(film.xScale, 1), effect.number(film.yScale, 1)).hide();
  made.rotation(effect.number(film.rotation, 0));
  return run.add(made);
}

void start(const Sprite& sprite, Sequence sequence) {
  sprite.show().toFront();
  sprite.play(sequence);
}

Sequence sequenceOf(const Effect& effect, const Film& film) {
  return {.time = effect.time(film.time), .runs = whole(effect.number(film.runs, 0))};
}

// A sound that plays again and again, from its start; nothing when the book names none.
std::function<void()> sound(const Effect& effect, std::string_view name, Run& run) {
  const Sound loaded = effect.has(name) ? loadSound(bookFile(effect[name])) : Sound();
  return [=, &run] {
    if (loaded) run.play(loaded);
  };
}

}  // namespace

void spriteSheet(const Effect& effect, Run& run) {
  const Film film{.sheet = "pngName"};
  const Sprite figure = add(effect, film, run);
  figure.at(*effect.number("x"), *effect.number("y"));
  if (effect.has("overlayPng")) {
    const bool isPlaced = effect.has("overlayPngX") && effect.has("overlayPngY");
    Object overlay = run.add(picture(effectPicture(effect["overlayPng"])));
    overlay.at(isPlaced ? effect.number("overlayPngX", 0) : 0,
               isPlaced ? effect.number("overlayPngY", 0) : 0);
    overlay.scale(effect.number("overlayPngXScale", 1), effect.number("overlayPngYScale", 1));
  }

  figure.onEnd([=] { figure.hide(); });
  auto begin = [=, runs = sequenceOf(effect, film), sound = sound(effect, "spriteSound", run)] {
    sound();
    figure.show();
    figure.play(runs);
  };
  if (effect.has("delay"))
    run.after(effect.time("delay"), begin);
  else
    begin();
}

// Plays so many times, each time somewhere else.
void randomSprite(const Effect& effect, Run& run) {
  const Film film{.sheet = "spriteImg"};
  const Sprite figure = add(effect, film, run);
  const int times = whole(effect.number("loopNum", 0));
  auto playAnywhere = [=, blast = sound(effect, "blastSound", run)] {
    blast();
    figure.at(between(*effect.number("xMin"), *effect.number("xMax")),
              between(*effect.number("yMin"), *effect.number("yMax")));
    start(figure, {.time = effect.time("rateTime"), .runs = 1});
  };
  figure.onEnd([=, played = std::make_shared<int>(1)] {
    figure.hide();
    if (times == 0 || (*played)++ < times) playAnywhere();
  });
  playAnywhere();
}

// A touch on the picture fires, it recoils, and where the shot ends something bursts.
void touchToShoot(const Effect& effect, Run& run) {
  const Object cannon = run.add(picture(effectPicture(effect["touchImg"])));
  const double x = *effect.number("touchImgX"), xScale = effect.number("xScaleTouch", 1),
               yScale = effect.number("yScaleTouch", 1);
  cannon.at(x, *effect.number("touchImgY")).scale(xScale, yScale);

  const Film shooting{.sheet = "spriteImg"};
  const Film bursting{"blastImg",     "blastFrameW", "blastFrameH", "blastFrameNum", "blastRateTime",
                      "blastLoopNum", "xScaleBlast", "yScaleBlast", "blastRotation"};
  const Sprite shot = add(effect, shooting, run);
  shot.at(*effect.number("x"), *effect.number("y"));
  Sprite blast;
  if (effect.has("blastImg")) {
    blast = add(effect, bursting, run);
    blast.at(effect.number("blastX", 0), effect.number("blastY", 0));
    blast.onEnd([=] { blast.hide(); });
  }
  addOverlay(effect, run);

  shot.onEnd([=, bomb = sound(effect, "bombSound", run)] {
    shot.hide();
    if (!blast) return;
    bomb();
    start(blast, sequenceOf(effect, bursting));
  });
  auto shoot = [=, bang = sound(effect, "shootSound", run)] {
    bang();
    start(shot, sequenceOf(effect, shooting));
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

// A ball that flies about the screen, bursts at a touch and comes back.
void bubbleTouch(const Effect& effect, Run& run) {
  const Film film{.sheet = "spriteSheetName"};
  const Sprite burst = add(effect, film, run);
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
    start(burst, sequenceOf(effect, film));
  });
  ball.swallowTouches();
  fly();
}

}  // namespace app::Reader::iBookEffects
