// Swarms: many small pictures that fall, rise, blow across the page or gather at a point.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// The pictures of a swarm use a fixed number of slots in turn. If the next slot is still occupied, no picture
// is created.
constexpr int slotCount = 29;

struct SwarmOptions {
  Ms interval = 200ms;
  double times = 0;       // 0: endless
  double minAlpha = 0.3;  // a picture is removed when its alpha has dropped to this
};

// A timer fills the slots in turn with what `make` returns, and a listener empties them again once
// a picture has faded enough. `make` gets slot numbers from 1 to 29. Its pictures have to reach
// `minAlpha` or be removed in some other way, because an occupied slot gets no new picture.
void swarm(Run& run, SwarmOptions options, std::function<Object(int slot)> make) {
  // All slots must exist before the timer fires, since it accesses them by index. `tears` relies
  // on this size too.
  run.pictures.assign(slotCount, {});
  run.timers.push_back(repeat(options.interval, options.times, [&run, make](int firing) {
    // Firings count from 1: firing 1 uses index 0, firing 29 index 28, and firing 30 index 0
    // again.
    int slot = (firing - 1) % slotCount;
    // A firing that finds its slot occupied still counts towards `times`.
    if (!run.pictures[slot].exists()) run.pictures[slot] = make(slot + 1);
  }));
  run.listeners.push_back(everyFrame([&run, minAlpha = options.minAlpha] {
    // Only the picture is removed. Its entry stays in the list, so the indexes of the other slots
    // don't shift.
    for (auto& picture : run.pictures)
      if (picture.exists() && picture.alpha() <= minAlpha) picture.remove();
  }));
}

// Returns a random one of the numbered pictures, at a random angle.
Object randomPicture(const Effect& effect, double x, double y) {
  // The pictures are numbered from 1: with "leaf" and a `pngNum` of 3, this chooses leaf1, leaf2
  // or leaf3.
  int number = randomBetween(1, effect.number("pngNum", 1));
  return picture(effectPicture(effect["pngName"] + std::to_string(number))).at(x, y).rotation(random(0, 359));
}

// The effect must have both limits, because they are dereferenced here. The same goes for
// `randomY`, `hasWidth` and `hasHeight`.
int randomX(const Effect& effect) { return randomBetween(*effect.number("xMin"), *effect.number("xMax")); }
int randomY(const Effect& effect) { return randomBetween(*effect.number("yMin"), *effect.number("yMax")); }

// An area whose limits are equal counts as having no width, and the effects that check this then
// show nothing.
bool hasWidth(const Effect& effect) { return *effect.number("xMax") > *effect.number("xMin"); }
bool hasHeight(const Effect& effect) { return *effect.number("yMax") > *effect.number("yMin"); }

void startAfter(const Effect& effect, std::string_view delay, Run& run, std::function<void()> begin) {
  // Without a delay, `begin` runs at once, before this function returns. Otherwise the run's own
  // timer calls it.
  if (!effect.has(delay)) return begin();
  run.after(effect.time(delay), std::move(begin));
}

// How the size and the alpha of the pictures of `collect` and `magicStars` change, if the book specifies it.
// Stars that change in this way don't move.
struct Growth {
  // If false, `to` and `time` hold no useful values, and the caller has to fill them in.
  bool isGiven;
  To to;
  Ms time;
};
// Sets the start scale of a picture, and returns its further changes.
Growth startGrowth(const Effect& effect, const Object& picture) {
  // `startScaleX` alone decides whether the book specifies a growth. The other scales and the time
  // are read only if it exists.
  if (!effect.has("startScaleX")) return {false};
  picture.scale(effect.number("startScaleX", 1), effect.number("startScaleY", 1));
  return {true,
          {.xScale = effect.number("endScaleX"),
           .yScale = effect.number("endScaleY"),
           .alpha = effect.number("endAlpha")},
          effect.time("rateTime", 500ms)};
}

SwarmOptions options(const Effect& effect, SwarmOptions fallback) {
  fallback.minAlpha = effect.number("endAlpha", fallback.minAlpha);
  // Interval and number are taken from the book only as a pair. If just one of them is given, both
  // fallback values stay.
  if (effect.has("createTime") && effect.has("loop")) {
    fallback.interval = effect.time("createTime");
    fallback.times = effect.number("loop", 0);
  }
  return fallback;
}

}  // namespace

void leafFall(const Effect& effect, Run& run) {
  if (!hasWidth(effect) || !hasHeight(effect)) return;
  swarm(run, {}, [=](int) {
    Object leaf = randomPicture(effect, randomX(effect), *effect.number("yMin"));
    const Ms time(random(1000, 2000));
    // The alpha ends at the default `minAlpha`, so the swarm removes the leaf when it has arrived
    // at the bottom.
    move(leaf, {.y = effect.number("yMax"), .alpha = 0.3}, time);
    // Turning is a separate move because it has its own easing. Both moves take the same time, so
    // they end together.
    move(leaf, {.rotation = leaf.rotation() + random(-150, 150)}, time, {.easing = sineInOut});
    return leaf;
  });
}

void leafRise(const Effect& effect, Run& run) {
  if (!hasWidth(effect) || !hasHeight(effect)) return;
  // Here `delay` is the time between two leaves and not a wait before the first one.
  swarm(run, {.interval = effect.time("delay", 350ms), .times = effect.number("loop", 0)}, [=](int) {
    Object leaf = randomPicture(effect, randomX(effect), *effect.number("yMax"));
    move(leaf, {.y = effect.number("yMin"), .alpha = 0.3}, Ms(random(1000, 2000)));
    return leaf;
  });
}

void leafBlow(const Effect& effect, Run& run) {
  if (!hasWidth(effect) || !hasHeight(effect)) return;
  swarm(run, {.interval = 500ms}, [=](int) {
    const std::string direction = effect["direction"];
    const bool toLeft = direction == "left";
    if (!toLeft && direction != "right") return randomPicture(effect, 0, randomY(effect));
    // The leaf starts at the edge opposite to its direction: with "left" it starts at `xMax` and
    // moves to `xMin`.
    Object leaf = randomPicture(effect, *effect.number(toLeft ? "xMax" : "xMin"), randomY(effect));
    move(leaf,
         {.x = effect.number(toLeft ? "xMin" : "xMax"),
          .y = randomBetween(*effect.number("endYRange"), *effect.number("yMax")),
          .rotation = effect.number("rotation"),
          .alpha = 0.3},
         Ms(random(2000, 5000)));
    return leaf;
  });
}

void gemsFall(const Effect& effect, Run& run) {
  if (!hasWidth(effect)) return;
  // The alpha only goes down to 0.9, where the swarm removes the gem. The fading thus marks the
  // end of the move, while the gem stays almost opaque.
  swarm(run, {.interval = 60ms, .minAlpha = 0.9}, [=](int) {
    const double x = *effect.number("x");
    // Gems start close to one point and spread out as they fall: with an x of 100 they start
    // between 80 and 110.
    Object gem = randomPicture(effect, randomBetween(x - 20, x + 10), *effect.number("y")).scale(0.5);
    move(gem, {.x = randomX(effect), .y = effect.number("yMax"), .alpha = 0.9}, Ms(random(900, 1500)),
         {.easing = sineInOut});
    return gem;
  });
}

void collect(const Effect& effect, Run& run) {
  if (!hasWidth(effect)) return;
  startAfter(effect, "delay", run, [=, &run] {
    swarm(run, options(effect, {.minAlpha = 0.9}), [=](int) {
      // From the top, the x is random and the y fixed. From a side it is the other way round.
      const int side = random(1, 3);  // left, top or right
      Object picture =
          side == 2 ? randomPicture(effect, randomX(effect), *effect.number("yMin"))
                    : randomPicture(effect, *effect.number(side == 1 ? "xMin" : "xMax"), randomY(effect));
      auto [isGiven, to, time] = startGrowth(effect, picture);
      if (!isGiven) {
        to.alpha = 0.9;
        time = Ms(random(1000, 1500));
      }
      // The target is set in both cases, so pictures that grow also move to the point, unlike the
      // stars of `magicStars`.
      to.x = effect.number("x");
      to.y = effect.number("y");
      move(picture, to, time, {.easing = isGiven ? linear : sineInOut});
      return picture;
    });
  });
}

void magicStars(const Effect& effect, Run& run) {
  if (!hasWidth(effect)) return;
  startAfter(effect, "effectDelay", run, [=, &run] {
    swarm(run, options(effect, {.interval = 150ms, .times = 10, .minAlpha = 0.7}), [=](int) {
      Object star = randomPicture(effect, *effect.number("x"), *effect.number("y"));
      auto [isGiven, to, time] = startGrowth(effect, star);
      // Without a growth, the star flies from its point to `xMax`, at a random height.
      if (!isGiven) {
        to = {.x = effect.number("xMax"), .y = randomY(effect), .alpha = 0.7};
        time = Ms(random(500, 700));
      }
      move(star, to, time, {.easing = isGiven ? linear : sineInOut});
      return star;
    });
    // This is the opposite of the condition in `options`: the run is ended here only if the
    // default interval and number apply. With its own pair of values, the effect goes on until it
    // is stopped from elsewhere.
    if (!effect.has("createTime") || !effect.has("loop")) run.after(1500ms, [&run] { run.end(); });
  });
}

// Bursts of sparks that rise from a fire. Starting the effect again restarts its delay, and the current
// bursts continue until the delay has passed.
void campFire(const Effect& effect, Run& run) {
  // The first timer waits for the delay and the second repeats the bursts. On a further start,
  // `resize` keeps the existing two, so the old bursts can go on while only the old delay is
  // cancelled.
  run.timers.resize(2);
  run.timers[0].cancel();
  auto burst = [=, &run](int) {
    // Each burst creates 20 more sparks, so the entries of removed ones are dropped first. Unlike
    // in `swarm`, no slot numbers depend on the order of this list.
    std::erase_if(run.pictures, [](auto& spark) { return !spark.exists(); });
    const double top = *effect.number("yMin"), bottom = *effect.number("yMax");
    for (int i = 0; i < 20; ++i) {
      Object spark = run.add(picture(effectPicture(effect["pngName"])));
      spark.at(randomX(effect), bottom).alpha(effect.number("startAlpha", 1));
      spark.scale(effect.number("xScale", 1), effect.number("yScale", 1));
      // Sparks rise by at least 100: with a `yMin` of 300 and a `yMax` of 600 they end between 300
      // and 500. No swarm listener watches them, so each removes itself after its move.
      move(spark,
           {.x = randomX(effect),
            .y = randomBetween(top, bottom - 100),
            .alpha = effect.number("endAlpha", 0.5)},
           Ms(random(1000, 1200)), {.delay = 100ms, .then = [=] { spark.remove(); }});
    }
  };
  run.timers[0] = after(effect.time("delay"), [=, &run] {
    run.timers[1].cancel();
    run.timers[1] = repeat(effect.time("rate", 200ms), effect.number("loop", 0), burst);
  });
}

// Each of the two eyes has its own stream of tears.
void tears(const Effect& effect, Run& run) {
  struct Eye {
    std::string picture;
    double x, y, end;
  };
  const Eye eyes[] = {
      {effect["pngName"] + "1", *effect.number("x1Min"), *effect.number("y1Min"), *effect.number("y1Max")},
      {effect["pngName"] + "2", *effect.number("x2Min"), *effect.number("y2Min"), *effect.number("y2Max")}};
  if (*effect.number("x1Max") < eyes[0].x || eyes[0].end < eyes[0].y) return;
  // Alpha can't drop to -1, so the swarm doesn't remove any tears. The listener below does, when
  // they reach the end of their path.
  swarm(run, {.interval = 150ms, .minAlpha = -1}, [=](int slot) {
    // Odd slots belong to the second eye and even ones to the first.
    const Eye& eye = eyes[slot % 2];
    return picture(effectPicture(eye.picture)).at(eye.x, eye.y);
  });
  // Added after `swarm`, which creates the slots that this listener goes through. Tears move by
  // `rate` in each frame, so their speed follows the frame rate.
  run.listeners.push_back(everyFrame([=, &run, rate = *effect.number("rate")] {
    for (int i = 0; i < slotCount; ++i) {
      const Object& drop = run.pictures[i];
      if (!drop.exists()) continue;
      // Index i holds slot i + 1, so this finds the same eye as above: index 0 is slot 1, which
      // belongs to `eyes[1]`.
      if (drop.y() >= eyes[(i + 1) % 2].end)
        drop.remove();
      else
        drop.y(drop.y() + rate);
    }
  }));
}

}  // namespace app::Reader::iBookEffects
