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

Sprite add(const Effect& effect, const Film& film, Running& running) {
  Sprite made = sprite(effectPicture(effect[film.sheet]), effect.number(film.width, 0),
                       effect.number(film.height, 0), whole(effect.number(film.frames, 0)));
  made.scale(effect.number(film.xScale, 1), effect.number(film.yScale, 1)).hide();
  made.rotation(effect.number(film.rotation, 0));
  running.pictures.push_back(made);
  return made;
}

void run(const Sprite& sprite, Sequence sequence) {
  sprite.show().toFront();
  sprite.play(sequence);
}

Sequence sequence(const Effect& effect, const Film& film) {
  return {.time = effect.time(film.time), .runs = whole(effect.number(film.runs, 0))};
}

// A sound that plays again and again, from its start; nothing when the book names none.
std::function<void()> sound(const Effect& effect, std::string_view name, Running& running) {
  const Sound loaded = effect.has(name) ? loadSound(bookFile(effect[name])) : Sound();
  return [=, &running] {
    std::erase_if(running.voices, [](auto& voice) { return !voice.playing(); });
    if (loaded) running.voices.push_back(play(loaded));
  };
}

}  // namespace

void spriteSheet(const Effect& effect, Running& running) {
  const Film film{.sheet = "pngName"};
  const Sprite figure = add(effect, film, running);
  figure.at(*effect.number("x"), *effect.number("y"));
  if (effect.has("overlayPng")) {
    const bool isPlaced = effect.has("overlayPngX") && effect.has("overlayPngY");
    Object overlay = running.pictures.emplace_back(picture(effectPicture(effect["overlayPng"])));
    overlay.at(isPlaced ? effect.number("overlayPngX", 0) : 0,
               isPlaced ? effect.number("overlayPngY", 0) : 0);
    overlay.scale(effect.number("overlayPngXScale", 1), effect.number("overlayPngYScale", 1));
  }

  figure.onEnd([=] { figure.hide(); });
  auto begin = [=, runs = sequence(effect, film), sound = sound(effect, "spriteSound", running)] {
    sound();
    figure.show();
    figure.play(runs);
  };
  if (effect.has("delay"))
    running.timers.push_back(after(effect.time("delay"), begin));
  else
    begin();
}

// Plays so many times, each time somewhere else.
void randomSprite(const Effect& effect, Running& running) {
  const Film film{.sheet = "spriteImg"};
  const Sprite figure = add(effect, film, running);
  const int times = whole(effect.number("loopNum", 0));
  auto playAnywhere = [=, blast = sound(effect, "blastSound", running)] {
    blast();
    figure.at(between(*effect.number("xMin"), *effect.number("xMax")),
              between(*effect.number("yMin"), *effect.number("yMax")));
    run(figure, {.time = effect.time("rateTime"), .runs = 1});
  };
  figure.onEnd([=, played = std::make_shared<int>(1)] {
    figure.hide();
    if (times == 0 || (*played)++ < times) playAnywhere();
  });
  playAnywhere();
}

// A touch on the picture fires, it recoils, and where the shot ends something bursts.
void touchToShoot(const Effect& effect, Running& running) {
  const Object cannon = running.pictures.emplace_back(picture(effectPicture(effect["touchImg"])));
  const double x = *effect.number("touchImgX"), xScale = effect.number("xScaleTouch", 1),
               yScale = effect.number("yScaleTouch", 1);
  cannon.at(x, *effect.number("touchImgY")).scale(xScale, yScale);

  const Film shooting{.sheet = "spriteImg"};
  const Film bursting{"blastImg",     "blastFrameW", "blastFrameH", "blastFrameNum", "blastRateTime",
                      "blastLoopNum", "xScaleBlast", "yScaleBlast", "blastRotation"};
  const Sprite shot = add(effect, shooting, running);
  shot.at(*effect.number("x"), *effect.number("y"));
  Sprite blast;
  if (effect.has("blastImg")) {
    blast = add(effect, bursting, running);
    blast.at(effect.number("blastX", 0), effect.number("blastY", 0));
    blast.onEnd([=] { blast.hide(); });
  }
  addOverlay(effect, running);

  shot.onEnd([=, bomb = sound(effect, "bombSound", running)] {
    shot.hide();
    if (!blast) return;
    bomb();
    run(blast, sequence(effect, bursting));
  });
  auto shoot = [=, bang = sound(effect, "shootSound", running)] {
    bang();
    run(shot, sequence(effect, shooting));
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
void bubbleTouch(const Effect& effect, Running& running) {
  const Film film{.sheet = "spriteSheetName"};
  const Sprite burst = add(effect, film, running);
  const Object ball = running.pictures.emplace_back(picture(effectPicture(effect["pngName"])));
  startPhysics(0, 0);
  running.listeners.push_back(Listener(stopPhysics));
  struct Wall {
    double x, y, width, height, bounce;
  };
  for (auto& [x, y, width, height, bounce] :
       {Wall{centreX, -2.5, canvasWidth, 5, 0.5}, Wall{centreX, canvasHeight + 2.5, canvasWidth, 5, 0.6},
        Wall{-2.5, centreY, 5, canvasHeight, 0.6}, Wall{canvasWidth + 2.5, centreY, 5, canvasHeight, 0.8}}) {
    Object& wall = running.pictures.emplace_back(rectangle(width, height).at(x, y));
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
  ball.onPress([=, &running, pop = loadSound(effect["soundName"])] {
    if (pop) running.voices = {play(pop)};
    removeBody(ball);
    ball.hide();
    burst.at(ball.x(), ball.y());
    run(burst, sequence(effect, film));
  });
  ball.swallowTouches();
  fly();
}

}  // namespace app::Reader::iBookEffects
