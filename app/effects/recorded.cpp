#include "app/effects/recorded.h"

#include <algorithm>
#include <cmath>

#include "app/toast.h"

namespace app {

const std::vector<std::string> objectEffects{
    "Blink",      "Expand", "FadeIn",   "FadeOut", "Float",  "Fly",       "FlyIn",  "FlyOut",
    "GrowShrink", "Move",   "Pinwheel", "Rocking", "Shrink", "SpinNMove", "ZoomIn", "ZoomOut"};

namespace {

struct Place {
  Ms time;                        // of an effect whose time the child left empty
  bool needsWay = false;          // effects that lead somewhere are refused when they don't
  bool changesAll = false;        // "Move" and "SpinNMove" scale and fade as well
  bool startsAsRecorded = false;  // in the recorded scales, not in the element's own
  // Where "Fly" and "Float" swing, from the way that was recorded: there, and back.
  std::pair<double, double> (*swing)(double way);
  std::vector<std::string_view> still{};  // effects that only stand at their start
};

const Place& placeOf(PlayedIn place) {
  static auto alongTheWay = [](double way) { return std::pair(way, 0.0); };
  static const std::map<PlayedIn, Place> places{
      {PlayedIn::reader,
       {.time = 500ms,
        .changesAll = true,
        .swing = [](double way) { return std::pair(way == 0 ? 50 : std::abs(way), 0.0); }}},
      {PlayedIn::comicWorkspace, {.time = 500ms, .needsWay = true, .swing = alongTheWay}},
      {PlayedIn::smallPanelWorkspace,
       {.time = 500ms, .needsWay = true, .swing = alongTheWay, .still = {"Hint"}}},
      {PlayedIn::preview,
       {.time = 1000ms,
        .startsAsRecorded = true,
        .swing = [](double) { return std::pair(50.0, -50.0); },
        .still = {"Rocking", "SpinNMove", "Hint"}}}};
  return places.at(place);
}

struct Played : objectAnimation {
  OwnPose rest;  // how the view stands before its effect changes anything
  double across() const { return endX - startX; }
  double down() const { return endY - startY; }
  double turns() const { return 360 * std::ceil(across() / 100); }
};

// Effects that play once: what changes at once, and where the view goes from there.
struct OneWay {
  std::string_view name;
  To (*atOnce)(const Played&);
  To (*goes)(const Played&);
};
constexpr auto asItStands = [](const Played&) { return To{}; };
const OneWay oneWays[] = {
    {"Expand", [](auto&) { return To{.xScale = 0.001}; }, [](auto& e) { return To{.xScale = e.endScaleX}; }},
    {"FadeIn", [](auto&) { return To{.alpha = 0.0001}; }, [](auto& e) { return To{.alpha = e.rest.alpha}; }},
    {"FadeOut", asItStands, [](auto&) { return To{.alpha = 0.1}; }},
    {"FlyIn", [](auto&) { return To{.x = -300}; }, [](auto& e) { return To{.x = e.startX, .y = e.startY}; }},
    {"FlyOut", asItStands, [](auto&) { return To{.x = 1200}; }},
    {"Move", asItStands, [](auto& e) { return To{.x = e.endX, .y = e.endY}; }},
    {"Pinwheel",
     [](auto& e) { return To{.xScale = 0.01, .yScale = 0.01, .rotation = e.rest.rotation - 360}; },
     [](auto& e) {
       return To{.xScale = e.rest.xScale, .yScale = e.rest.yScale, .rotation = e.rest.rotation};
     }},
    {"Shrink", [](auto& e) { return To{.xScale = e.endScaleX}; },
     [](auto& e) { return To{.x = e.endX, .y = e.endY, .xScale = 0.0001}; }},
    {"SpinNMove", asItStands, [](auto& e) { return To{.x = e.endX, .y = e.endY, .rotation = e.turns()}; }},
    {"ZoomIn", [](auto&) { return To{.xScale = 0.01, .yScale = 0.01}; },
     [](auto& e) { return To{.xScale = e.rest.xScale, .yScale = e.rest.yScale}; }},
    {"ZoomOut", [](auto& e) { return To{.xScale = 2 * e.endScaleX, .yScale = 2 * e.endScaleY}; },
     [](auto& e) { return To{.xScale = e.startScaleX, .yScale = e.startScaleY}; }},
};

bool among(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::ranges::count(names, name) > 0;
}

// One element's effect, as long as it may still do something.
struct ViewEffect {
  Object view;
  bool loops = false;
  Spine character{};
  Move move{};
  Timer timer{};

  void stop() {
    move.cancel();
    timer.cancel();
    character.clearTransition();
    character.pauseAnimation();
  }
};
using Started = std::shared_ptr<ViewEffect>;

void set(const Object& view, const To& to) {
  if (to.x) view.x(*to.x);
  if (to.xScale) view.xScale(*to.xScale);
  if (to.yScale) view.yScale(*to.yScale);
  if (to.rotation) view.rotation(*to.rotation);
  if (to.alpha) view.alpha(*to.alpha);
}

// Back and forth without end.
void swing(const Started& run, std::optional<double> To::*value, std::pair<double, double> ends, Ms time,
           Ms delay) {
  To to;
  to.*value = ends.first;
  run->move = move(run->view, to, time, {.delay = delay, .then = [=] {
                                           swing(run, value, {ends.second, ends.first}, time, 0ms);
                                         }});
}

void blink(const Started& run, Ms time, Ms delay) {
  run->timer = after(delay, [=] {
    run->view.hide();
    run->timer = every(time, [view = run->view] { view.visible(!view.visible()); });
  });
}

void hint(const Started& run, Ms time, Ms delay) {
  run->view.alpha(0);
  run->timer = after(delay, [=] {
    run->view.alpha(1);
    if (time != 0ms) run->timer = after(time, [view = run->view] { view.alpha(0); });
  });
}

void growAndShrink(const Started& run, const Played& effect, Ms time, Ms delay, std::function<void()> ended) {
  auto grown = [](double scale) { return scale + std::copysign(0.5, scale); };
  const double x = effect.endScaleX, y = effect.endScaleY;
  run->view.scale(x, y);
  run->move = move(run->view, {.xScale = grown(x), .yScale = grown(y)}, time,
                   {.delay = delay, .easing = sineOut, .then = [=] {
                      run->move = move(run->view, {.xScale = x, .yScale = y}, time,
                                       {.easing = sineIn, .then = ended});
                    }});
}

void start(Started run, const Played& effect, const Place& place, std::function<void()> ended) {
  const std::string& name = effect.effectName;
  const Ms untyped = name == "Hint" ? 0ms : name == "Blink" ? 500ms : place.time;
  const Ms time = effect.transitTime ? Ms(*effect.transitTime) : untyped, delay{effect.delay.value_or(0)};
  auto swingFrom = [&](std::optional<double> To::*value, double start, std::pair<double, double> ends) {
    swing(run, value, {start + ends.first, start + ends.second}, time, delay);
  };
  if (name == "Blink") {
    blink(run, time, delay);
  } else if (name == "Hint") {
    hint(run, time, delay);
  } else if (name == "Float") {
    swingFrom(&To::x, effect.startX, place.swing(effect.across()));
  } else if (name == "Fly") {
    swingFrom(&To::y, effect.startY, place.swing(effect.down()));
  } else if (name == "Rocking") {
    swingFrom(&To::rotation, 0, {-30, 30});
  } else if (name == "GrowShrink") {
    growAndShrink(run, effect, time, delay, std::move(ended));
  } else if (auto way = std::ranges::find(oneWays, name, &OneWay::name); way != std::end(oneWays)) {
    To goes = way->goes(effect);
    if (place.changesAll && among(name, {"Move", "SpinNMove"})) {
      goes.xScale = effect.endScaleX;
      goes.yScale = effect.endScaleY;
      goes.alpha = effect.endAlpha;
    }
    set(run->view, way->atOnce(effect));
    run->move = move(run->view, goes, time, {.delay = delay, .then = std::move(ended)});
  }
}

}  // namespace

struct RecordedEffects::Inside {
  const Place& place;
  std::vector<Started> runs{};
};

RecordedEffects::RecordedEffects(PlayedIn place) : inside_(new Inside{placeOf(place)}) {}
RecordedEffects::~RecordedEffects() { stop(); }

bool RecordedEffects::play(const Object& view, const objectAnimation& effect, OwnPose own,
                           std::function<void()> ended) {
  auto& [place, runs] = *inside_;
  const std::string& name = effect.effectName;
  const bool loops = among(name, {"Blink", "Float", "Fly", "Rocking"});
  if (!effect || std::ranges::any_of(runs, [&](auto& run) { return run->loops && run->view == view; }))
    return true;

  Played played{effect, own};
  if (place.startsAsRecorded) {
    played.rest.xScale = effect.startScaleX;
    played.rest.yScale = effect.startScaleY;
  }
  const OwnPose& rest = played.rest;
  view.at(effect.startX, effect.startY).scale(rest.xScale, rest.yScale).rotation(rest.rotation);
  view.alpha(rest.alpha).show();
  if (std::ranges::count(place.still, name)) return true;

  if (place.needsWay && played.across() == 0 && played.down() == 0 &&
      among(name, {"Move", "Fly", "Float", "SpinNMove"})) {
    tellToRecordAWay();
    return false;
  }
  start(runs.emplace_back(std::make_shared<ViewEffect>(view, loops)), played, place, std::move(ended));
  return true;
}

void RecordedEffects::play(const Spine& character, const objectAnimation& effect) {
  if (!effect || !character) return;
  const Place& place = inside_->place;
  if (place.needsWay && effect.startX == effect.endX && effect.startY == effect.endY) tellToRecordAWay();

  SpineMove way{.startX = effect.startX,
                .startY = effect.startY,
                .endX = effect.endX,
                .endY = effect.endY,
                .xScaleStart = effect.startScaleX,
                .yScaleStart = effect.startScaleY,
                .xScaleEnd = effect.endScaleX,
                .yScaleEnd = effect.endScaleY,
                .transitTime = Ms(effect.transitTime.value_or(500))};
  if (place.startsAsRecorded)
    character.getInstance().at(effect.startX, effect.startY).scale(effect.startScaleX, effect.startScaleY);
  else {
    way.startAlpha = effect.startAlpha;
    way.endAlpha = effect.endAlpha;
  }

  const Ms delay{effect.delay.value_or(0)};
  auto run =
      inside_->runs.emplace_back(std::make_shared<ViewEffect>(character.getInstance(), false, character));
  run->timer = after(delay, [=, name = effect.effectName] {
    character.playAnimation(name);
    character.transition(way);
    run->timer = after(way.transitTime, [=] { character.pauseAnimation(); });
  });
}

bool RecordedEffects::plays(const Object& view) const {
  return std::ranges::any_of(inside_->runs, [&](auto& run) {
    return run->view == view && (run->move.running() || run->timer.running());
  });
}

void RecordedEffects::stop() {
  for (auto& run : std::exchange(inside_->runs, {})) run->stop();
}

void RecordedEffects::stop(const Object& view) {
  std::erase_if(inside_->runs, [&](auto& run) {
    if (run->view == view) run->stop();
    return run->view == view;
  });
}

Group tellToRecordAWay() {
  return toast->bubble("Move the character to start position and click start animation button.", 4000ms);
}

}  // namespace app
