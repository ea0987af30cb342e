// Pictures that move, scale, fade, bob, flip, blink and rock.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// Adds a picture. `name`, `x` and `y` are the names of the effect's attributes that contain the picture's
// name and position.
Object show(const Effect& effect, std::string_view name, std::string_view x, std::string_view y, Run& run) {
  return run.add(picture(effectPicture(effect[name])).at(effect.number(x, 0), effect.number(y, 0)));
}

void scale(const Object& picture, const Effect& effect, const std::string& x = "xScale",
           const std::string& y = "yScale") {
  picture.scale(effect.number(x, 1), effect.number(y, 1));
}

// Moves the picture up and down endlessly, by `reach` from the middle. The first move covers half the
// distance of the others in the same time.
void bob(const Object& picture, double middle, double reach, Ms time, Ms delay) {
  const double next = picture.y() > middle ? middle - reach : middle + reach;
  move(picture, {.y = next}, time, {.delay = delay, .then = [=] { bob(picture, middle, reach, time, 0ms); }});
}

void swap(const Object& one, const Object& other) {
  one.visible(!one.visible());
  other.visible(!one.visible());
}

}  // namespace

void moveStraight(const Effect& effect, Run& run) {
  move(show(effect, "pngName", "startX", "startY", run),
       {.x = effect.number("endX"), .y = effect.number("endY")}, effect.time("transitTime", 500ms));
}

void bam(const Effect& effect, Run& run) {
  const bool hasScale = effect.has("xScale") && effect.has("yScale");
  move(show(effect, "pngName", "x", "y", run).scale(0.01),
       {.xScale = hasScale ? effect.number("xScale", 1) : 1,
        .yScale = hasScale ? effect.number("yScale", 1) : 1},
       effect.time("transitTime"), {.delay = effect.time("delay")});
}

void transitScale(const Effect& effect, Run& run) {
  const bool fades = effect.has("startAlpha") && effect.has("endAlpha");
  Object picture = show(effect, "pngName", "startX", "startY", run);
  scale(picture, effect, "startScaleX", "startScaleY");
  if (effect["reference"] == "CenterLeftReferencePoint") picture.anchor(left);
  if (fades) picture.alpha(effect.number("startAlpha", 1));
  move(picture,
       {.x = effect.number("endX"),
        .y = effect.number("endY"),
        .xScale = effect.number("endScaleX"),
        .yScale = effect.number("endScaleY"),
        .rotation = effect.number("rotation", 0),
        .alpha = fades ? effect.number("endAlpha") : std::nullopt},
       effect.time("transitTime"),
       {.delay = effect.time("delay"), .then = [&run, isRemoved = effect["removeOnComplete"] == "true"] {
          if (isRemoved) run.end();
        }});
}

void transitNBackScale(const Effect& effect, Run& run) {
  const bool fades = effect.has("startAlpha") && effect.has("endAlpha");
  auto pose = [&](const std::string& at) {
    return To{.x = effect.number(at + "X"),
              .y = effect.number(at + "Y"),
              .xScale = effect.number(at + "ScaleX"),
              .yScale = effect.number(at + "ScaleY"),
              .alpha = fades ? effect.number(at + "Alpha", 1) : 1};
  };
  const To start = pose("start");
  const Ms time = effect.time("transitTime");
  Object picture = show(effect, "pngName", "startX", "startY", run);
  picture.scale(*start.xScale, *start.yScale).alpha(*start.alpha);
  move(picture, pose("end"), time,
       {.delay = effect.time("delay"), .then = [=] { move(picture, start, time); }});
}

void transitDissolve(const Effect& effect, Run& run) {
  const bool isTimed = effect.has("transitTime") && effect.has("delay");
  const Ms time = effect.time("transitTime"), delay = effect.time("delay");
  auto fade = [&](const std::string& which, Ms time, Ms delay) {
    Object picture = show(effect, "pngName" + which, "x" + which, "y" + which, run);
    scale(picture, effect, "xScale" + which, "yScale" + which);
    picture.alpha(effect.number("startAlpha" + which, 1));
    move(picture, {.alpha = effect.number("endAlpha" + which)}, time, {.delay = delay});
  };
  // The second picture finishes its fade a little earlier than the first one, by 50 ms at most.
  fade("1", isTimed ? time : 500ms, isTimed ? delay : 0ms);
  fade("2", isTimed ? time : 450ms, isTimed ? delay - 50ms : 0ms);
}

void fly(const Effect& effect, Run& run) {
  Object picture = show(effect, "pngName", "startX", "startY", run);
  scale(picture, effect);
  bob(picture, picture.y(), *effect.number("endYRange"), effect.time("transitTime"), effect.time("delay"));
}

// When started again after the last flip, it continues with the same pictures.
void flip(const Effect& effect, Run& run) {
  if (run.pictures.empty()) {
    Object one = show(effect, "image1", "x", "y", run), other = show(effect, "image2", "x", "y", run);
    if (effect.has("xScale") && effect.has("yScale")) {
      scale(one, effect);
      scale(other, effect);
    }
    other.hide();
    run.timers.resize(1);
  }
  if (!run.timers[0].running())
    run.timers[0] = repeat(effect.time("delay", 200ms), effect.number("loop", 0),
                           [&run](int) { swap(run.pictures[0], run.pictures[1]); });
}

// If the effect is started again after the pictures have arrived, they stay there and continue to swap.
void flipAndMove(const Effect& effect, Run& run) {
  if (run.pictures.empty()) {
    const std::string number =
        effect.has("pngNum") ? std::to_string(randomBetween(1, *effect.number("pngNum"))) : "";
    for (auto name : {"image1", "image2"}) {
      Object picture = run.add(engine::picture(effectPicture(effect[name] + number)));
      picture.at(*effect.number("startX"), *effect.number("startY"));
      move(picture, {.x = effect.number("endX"), .y = effect.number("endY")}, effect.time("transitTime"),
           {.then = [&run] { run.timers[0].cancel(); }});
    }
    run.pictures[1].hide();
    run.timers.resize(1);
  }
  if (!run.timers[0].running())
    run.timers[0] = every(200ms, [&run] { swap(run.pictures[0], run.pictures[1]); });
}

// When started again after the last blink, it starts from the beginning.
void blink(const Effect& effect, Run& run) {
  if (!run.timers.empty() && run.timers[0].running()) return;
  run.begin();
  Object picture = show(effect, "pngName", "x", "y", run);
  scale(picture, effect);
  run.timers.push_back(repeat(effect.time("rate"), effect.number("loop", 0),
                              [=](int) { picture.visible(!picture.visible()); }));
}

void rockingChair(const Effect& effect, Run& run) {
  if (effect.has("bgImg")) scale(show(effect, "bgImg", "bgX", "bgY", run), effect);
  const Sound creak = effect.has("soundEffect") ? loadSound(effect["soundEffect"]) : Sound();
  Object chair = show(effect, "chairImg", "x", "y", run);
  scale(chair, effect);
  chair.anchor({*effect.number("xReference"), *effect.number("yReference")});
  const Ms time = effect.time("rateTime");
  run.timers.push_back(
      repeat(time, effect.number("loop", 0), [=, &run, angle = *effect.number("rotation")](int swing) {
        if (creak) run.play(creak);
        move(chair, {.rotation = swing % 2 ? -angle : angle}, time);
      }));
}

}  // namespace app::Reader::iBookEffects
