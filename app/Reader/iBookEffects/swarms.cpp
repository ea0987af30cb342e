// Swarms: many small pictures that fall, rise, blow across the page or gather at a point.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// Each picture takes the next place of the pool; where one still lives, nobody comes.
constexpr int places = 29;

struct Flow {
  Ms every = 200ms;
  double times = 0;   // 0: without end
  double gone = 0.3;  // a picture leaves when it has faded to this
};

void swarm(Run& run, Flow flow, std::function<Object(int place)> make) {
  run.pictures.assign(places, {});
  run.timers.push_back(repeat(flow.every, flow.times, [&run, make](int firing) {
    int place = (firing - 1) % places;
    if (!run.pictures[place].exists()) run.pictures[place] = make(place + 1);
  }));
  run.listeners.push_back(everyFrame([&run, gone = flow.gone] {
    for (auto& picture : run.pictures)
      if (picture.exists() && picture.alpha() <= gone) picture.remove();
  }));
}

// One of the numbered variants, turned by chance.
Object one(const Effect& effect, double x, double y) {
  int number = between(1, effect.number("pngNum", 1));
  return picture(effectPicture(effect["pngName"] + std::to_string(number))).at(x, y).rotation(random(0, 359));
}

int across(const Effect& effect) { return between(*effect.number("xMin"), *effect.number("xMax")); }
int down(const Effect& effect) { return between(*effect.number("yMin"), *effect.number("yMax")); }

bool isWide(const Effect& effect) { return *effect.number("xMax") > *effect.number("xMin"); }
bool isHigh(const Effect& effect) { return *effect.number("yMax") > *effect.number("yMin"); }

void waitFor(const Effect& effect, std::string_view delay, Run& run, std::function<void()> begin) {
  if (!effect.has(delay)) return begin();
  run.after(effect.time(delay), std::move(begin));
}

// How a swarm that gathers or sparkles changes on its way, when the book says so.
struct Growth {
  bool isGiven;
  To to;
  Ms time;
};
Growth growth(const Effect& effect, const Object& picture) {
  if (!effect.has("startScaleX")) return {false};
  picture.scale(effect.number("startScaleX", 1), effect.number("startScaleY", 1));
  return {true,
          {.xScale = effect.number("endScaleX"),
           .yScale = effect.number("endScaleY"),
           .alpha = effect.number("endAlpha")},
          effect.time("rateTime", 500ms)};
}

Flow flow(const Effect& effect, Flow otherwise) {
  otherwise.gone = effect.number("endAlpha", otherwise.gone);
  if (effect.has("createTime") && effect.has("loop")) {
    otherwise.every = effect.time("createTime");
    otherwise.times = effect.number("loop", 0);
  }
  return otherwise;
}

}  // namespace

void leafFall(const Effect& effect, Run& run) {
  if (!isWide(effect) || !isHigh(effect)) return;
  swarm(run, {}, [=](int) {
    Object leaf = one(effect, across(effect), *effect.number("yMin"));
    const Ms time(random(1000, 2000));
    move(leaf, {.y = effect.number("yMax"), .alpha = 0.3}, time);
    move(leaf, {.rotation = leaf.rotation() + random(-150, 150)}, time, {.easing = sineInOut});
    return leaf;
  });
}

void leafRise(const Effect& effect, Run& run) {
  if (!isWide(effect) || !isHigh(effect)) return;
  swarm(run, {.every = effect.time("delay", 350ms), .times = effect.number("loop", 0)}, [=](int) {
    Object leaf = one(effect, across(effect), *effect.number("yMax"));
    move(leaf, {.y = effect.number("yMin"), .alpha = 0.3}, Ms(random(1000, 2000)));
    return leaf;
  });
}

void leafBlow(const Effect& effect, Run& run) {
  if (!isWide(effect) || !isHigh(effect)) return;
  swarm(run, {.every = 500ms}, [=](int) {
    const std::string direction = effect["direction"];
    const bool toLeft = direction == "left";
    if (!toLeft && direction != "right") return one(effect, 0, down(effect));
    Object leaf = one(effect, *effect.number(toLeft ? "xMax" : "xMin"), down(effect));
    move(leaf,
         {.x = effect.number(toLeft ? "xMin" : "xMax"),
          .y = between(*effect.number("endYRange"), *effect.number("yMax")),
          .rotation = effect.number("rotation"),
          .alpha = 0.3},
         Ms(random(2000, 5000)));
    return leaf;
  });
}

void gemsFall(const Effect& effect, Run& run) {
  if (!isWide(effect)) return;
  swarm(run, {.every = 60ms, .gone = 0.9}, [=](int) {
    const double x = *effect.number("x");
    Object gem = one(effect, between(x - 20, x + 10), *effect.number("y")).scale(0.5);
    move(gem, {.x = across(effect), .y = effect.number("yMax"), .alpha = 0.9}, Ms(random(900, 1500)),
         {.easing = sineInOut});
    return gem;
  });
}

void collect(const Effect& effect, Run& run) {
  if (!isWide(effect)) return;
  waitFor(effect, "delay", run, [=, &run] {
    swarm(run, flow(effect, {.gone = 0.9}), [=](int) {
      const int side = random(1, 3);  // left, top or right
      Object picture = side == 2 ? one(effect, across(effect), *effect.number("yMin"))
                                 : one(effect, *effect.number(side == 1 ? "xMin" : "xMax"), down(effect));
      auto [isGiven, to, time] = growth(effect, picture);
      if (!isGiven) {
        to.alpha = 0.9;
        time = Ms(random(1000, 1500));
      }
      to.x = effect.number("x");
      to.y = effect.number("y");
      move(picture, to, time, {.easing = isGiven ? linear : sineInOut});
      return picture;
    });
  });
}

void magicStars(const Effect& effect, Run& run) {
  if (!isWide(effect)) return;
  waitFor(effect, "effectDelay", run, [=, &run] {
    swarm(run, flow(effect, {.every = 150ms, .times = 10, .gone = 0.7}), [=](int) {
      Object star = one(effect, *effect.number("x"), *effect.number("y"));
      auto [isGiven, to, time] = growth(effect, star);
      if (!isGiven) {
        to = {.x = effect.number("xMax"), .y = down(effect), .alpha = 0.7};
        time = Ms(random(500, 700));
      }
      move(star, to, time, {.easing = isGiven ? linear : sineInOut});
      return star;
    });
    if (!effect.has("createTime") || !effect.has("loop")) run.after(1500ms, [&run] { run.end(); });
  });
}

// Bursts that rise like sparks over a fire. Another start waits anew, and what already burns goes on until
// then.
void campFire(const Effect& effect, Run& run) {
  run.timers.resize(2);
  run.timers[0].cancel();
  auto burst = [=, &run](int) {
    std::erase_if(run.pictures, [](auto& spark) { return !spark.exists(); });
    const double top = *effect.number("yMin"), bottom = *effect.number("yMax");
    for (int i = 0; i < 20; ++i) {
      Object spark = run.add(picture(effectPicture(effect["pngName"])));
      spark.at(across(effect), bottom).alpha(effect.number("startAlpha", 1));
      spark.scale(effect.number("xScale", 1), effect.number("yScale", 1));
      move(spark,
           {.x = across(effect), .y = between(top, bottom - 100), .alpha = effect.number("endAlpha", 0.5)},
           Ms(random(1000, 1200)), {.delay = 100ms, .then = [=] { spark.remove(); }});
    }
  };
  run.timers[0] = after(effect.time("delay"), [=, &run] {
    run.timers[1].cancel();
    run.timers[1] = repeat(effect.time("rate", 200ms), effect.number("loop", 0), burst);
  });
}

// Two eyes, each with a stream of its own.
void tears(const Effect& effect, Run& run) {
  struct Eye {
    std::string picture;
    double x, y, end;
  };
  const Eye eyes[] = {
      {effect["pngName"] + "1", *effect.number("x1Min"), *effect.number("y1Min"), *effect.number("y1Max")},
      {effect["pngName"] + "2", *effect.number("x2Min"), *effect.number("y2Min"), *effect.number("y2Max")}};
  if (*effect.number("x1Max") < eyes[0].x || eyes[0].end < eyes[0].y) return;
  swarm(run, {.every = 150ms, .gone = -1}, [=](int place) {
    const Eye& eye = eyes[place % 2];
    return picture(effectPicture(eye.picture)).at(eye.x, eye.y);
  });
  run.listeners.push_back(everyFrame([=, &run, rate = *effect.number("rate")] {
    for (int i = 0; i < places; ++i) {
      const Object& drop = run.pictures[i];
      if (!drop.exists()) continue;
      if (drop.y() >= eyes[(i + 1) % 2].end)
        drop.remove();
      else
        drop.y(drop.y() + rate);
    }
  }));
}

}  // namespace app::Reader::iBookEffects
