#include "app/effects/recorded.h"

#include <algorithm>
#include <cmath>

#include "app/toast.h"

namespace app {

const std::vector<std::string> objectEffects{
    "Blink",      "Expand", "FadeIn",   "FadeOut", "Float",  "Fly",       "FlyIn",  "FlyOut",
    "GrowShrink", "Move",   "Pinwheel", "Rocking", "Shrink", "SpinNMove", "ZoomIn", "ZoomOut"};

namespace {

struct PlaceRules {
  Ms defaultTime;                 // the duration of an effect if the child entered none
  bool needsPath = false;         // effects that need a path are refused without one
  bool changesAll = false;        // "Move" and "SpinNMove" also change scale and alpha
  bool startsAsRecorded = false;  // with the recorded scale, not the element's own
  // "Fly" and "Float" swing between two positions. Returns the offsets of both from the start position, for
  // the recorded distance.
  std::pair<double, double> (*swing)(double distance);
  std::vector<std::string_view> still{};  // effects that aren't played: the element stays at its start
};

const PlaceRules& rulesOf(PlaybackPlace place) {
  static auto recordedDistance = [](double distance) { return std::pair(distance, 0.0); };
  static const std::map<PlaybackPlace, PlaceRules> places{
      {PlaybackPlace::reader,
       {.defaultTime = 500ms,
        .changesAll = true,
        .swing = [](double distance) { return std::pair(distance == 0 ? 50 : std::abs(distance), 0.0); }}},
      {PlaybackPlace::comicWorkspace, {.defaultTime = 500ms, .needsPath = true, .swing = recordedDistance}},
      {PlaybackPlace::smallPanelWorkspace,
       {.defaultTime = 500ms, .needsPath = true, .swing = recordedDistance, .still = {"Hint"}}},
      {PlaybackPlace::preview,
       {.defaultTime = 1000ms,
        .startsAsRecorded = true,
        .swing = [](double) { return std::pair(50.0, -50.0); },
        .still = {"Rocking", "SpinNMove", "Hint"}}}};
  return places.at(place);
}

struct PlayedEffect : objectAnimation {
  ElementPose pose;  // the view's pose before the effect changes anything
  double distanceX() const { return endX - startX; }
  double distanceY() const { return endY - startY; }
  double spinAngle() const { return 360 * std::ceil(distanceX() / 100); }
};

// One-shot effects: the values that are set at once, and the values to which the view then moves.
struct OneShot {
  std::string_view name;
  To (*initialValues)(const PlayedEffect&);
  To (*targetValues)(const PlayedEffect&);
};
constexpr auto unchanged = [](const PlayedEffect&) { return To{}; };
const OneShot oneShots[] = {
    {"Expand", [](auto&) { return To{.xScale = 0.001}; }, [](auto& e) { return To{.xScale = e.endScaleX}; }},
    {"FadeIn", [](auto&) { return To{.alpha = 0.0001}; }, [](auto& e) { return To{.alpha = e.pose.alpha}; }},
    {"FadeOut", unchanged, [](auto&) { return To{.alpha = 0.1}; }},
    {"FlyIn", [](auto&) { return To{.x = -300}; }, [](auto& e) { return To{.x = e.startX, .y = e.startY}; }},
    {"FlyOut", unchanged, [](auto&) { return To{.x = 1200}; }},
    {"Move", unchanged, [](auto& e) { return To{.x = e.endX, .y = e.endY}; }},
    {"Pinwheel",
     [](auto& e) { return To{.xScale = 0.01, .yScale = 0.01, .rotation = e.pose.rotation - 360}; },
     [](auto& e) {
       return To{.xScale = e.pose.xScale, .yScale = e.pose.yScale, .rotation = e.pose.rotation};
     }},
    {"Shrink", [](auto& e) { return To{.xScale = e.endScaleX}; },
     [](auto& e) { return To{.x = e.endX, .y = e.endY, .xScale = 0.0001}; }},
    {"SpinNMove", unchanged, [](auto& e) { return To{.x = e.endX, .y = e.endY, .rotation = e.spinAngle()}; }},
    {"ZoomIn", [](auto&) { return To{.xScale = 0.01, .yScale = 0.01}; },
     [](auto& e) { return To{.xScale = e.pose.xScale, .yScale = e.pose.yScale}; }},
    {"ZoomOut", [](auto& e) { return To{.xScale = 2 * e.endScaleX, .yScale = 2 * e.endScaleY}; },
     [](auto& e) { return To{.xScale = e.startScaleX, .yScale = e.startScaleY}; }},
};

bool isOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::ranges::count(names, name) > 0;
}

// A started effect of one view.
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
using ViewEffectPtr = std::shared_ptr<ViewEffect>;

void set(const Object& view, const To& to) {
  if (to.x) view.x(*to.x);
  if (to.xScale) view.xScale(*to.xScale);
  if (to.yScale) view.yScale(*to.yScale);
  if (to.rotation) view.rotation(*to.rotation);
  if (to.alpha) view.alpha(*to.alpha);
}

// Moves a value back and forth between two ends, endlessly.
void swing(const ViewEffectPtr& run, std::optional<double> To::*value, std::pair<double, double> ends,
           Ms time, Ms delay) {
  To to;
  to.*value = ends.first;
  run->move = move(run->view, to, time, {.delay = delay, .then = [=] {
                                           swing(run, value, {ends.second, ends.first}, time, 0ms);
                                         }});
}

void blink(const ViewEffectPtr& run, Ms time, Ms delay) {
  run->timer = after(delay, [=] {
    run->view.hide();
    run->timer = every(time, [view = run->view] { view.visible(!view.visible()); });
  });
}

void hint(const ViewEffectPtr& run, Ms time, Ms delay) {
  run->view.alpha(0);
  run->timer = after(delay, [=] {
    run->view.alpha(1);
    if (time != 0ms) run->timer = after(time, [view = run->view] { view.alpha(0); });
  });
}

void growAndShrink(const ViewEffectPtr& run, const PlayedEffect& effect, Ms time, Ms delay,
                   std::function<void()> ended) {
  auto grown = [](double scale) { return scale + std::copysign(0.5, scale); };
  const double x = effect.endScaleX, y = effect.endScaleY;
  run->view.scale(x, y);
  run->move = move(run->view, {.xScale = grown(x), .yScale = grown(y)}, time,
                   {.delay = delay, .easing = sineOut, .then = [=] {
                      run->move = move(run->view, {.xScale = x, .yScale = y}, time,
                                       {.easing = sineIn, .then = ended});
                    }});
}

void start(ViewEffectPtr run, const PlayedEffect& effect, const PlaceRules& rules,
           std::function<void()> ended) {
  const std::string& name = effect.effectName;
  const Ms defaultTime = name == "Hint" ? 0ms : name == "Blink" ? 500ms : rules.defaultTime;
  const Ms time = effect.transitTime ? Ms(*effect.transitTime) : defaultTime, delay{effect.delay.value_or(0)};
  auto swingFrom = [&](std::optional<double> To::*value, double start, std::pair<double, double> ends) {
    swing(run, value, {start + ends.first, start + ends.second}, time, delay);
  };
  if (name == "Blink") {
    blink(run, time, delay);
  } else if (name == "Hint") {
    hint(run, time, delay);
  } else if (name == "Float") {
    swingFrom(&To::x, effect.startX, rules.swing(effect.distanceX()));
  } else if (name == "Fly") {
    swingFrom(&To::y, effect.startY, rules.swing(effect.distanceY()));
  } else if (name == "Rocking") {
    swingFrom(&To::rotation, 0, {-30, 30});
  } else if (name == "GrowShrink") {
    growAndShrink(run, effect, time, delay, std::move(ended));
  } else if (auto oneShot = std::ranges::find(oneShots, name, &OneShot::name);
             oneShot != std::end(oneShots)) {
    To targetValues = oneShot->targetValues(effect);
    if (rules.changesAll && isOneOf(name, {"Move", "SpinNMove"})) {
      targetValues.xScale = effect.endScaleX;
      targetValues.yScale = effect.endScaleY;
      targetValues.alpha = effect.endAlpha;
    }
    set(run->view, oneShot->initialValues(effect));
    run->move = move(run->view, targetValues, time, {.delay = delay, .then = std::move(ended)});
  }
}

}  // namespace

struct RecordedEffects::Implementation {
  const PlaceRules& rules;
  std::vector<ViewEffectPtr> runs{};
};

RecordedEffects::RecordedEffects(PlaybackPlace place) : implementation_(new Implementation{rulesOf(place)}) {}
RecordedEffects::~RecordedEffects() { stop(); }

bool RecordedEffects::play(const Object& view, const objectAnimation& effect, ElementPose elementPose,
                           std::function<void()> ended) {
  auto& [rules, runs] = *implementation_;
  const std::string& name = effect.effectName;
  const bool loops = isOneOf(name, {"Blink", "Float", "Fly", "Rocking"});
  if (!effect || std::ranges::any_of(runs, [&](auto& run) { return run->loops && run->view == view; }))
    return true;

  PlayedEffect played{effect, elementPose};
  if (rules.startsAsRecorded) {
    played.pose.xScale = effect.startScaleX;
    played.pose.yScale = effect.startScaleY;
  }
  const ElementPose& pose = played.pose;
  view.at(effect.startX, effect.startY).scale(pose.xScale, pose.yScale).rotation(pose.rotation);
  view.alpha(pose.alpha).show();
  if (std::ranges::count(rules.still, name)) return true;

  if (rules.needsPath && played.distanceX() == 0 && played.distanceY() == 0 &&
      isOneOf(name, {"Move", "Fly", "Float", "SpinNMove"})) {
    showPathHint();
    return false;
  }
  start(runs.emplace_back(std::make_shared<ViewEffect>(view, loops)), played, rules, std::move(ended));
  return true;
}

void RecordedEffects::play(const Spine& character, const objectAnimation& effect) {
  if (!effect || !character) return;
  const PlaceRules& rules = implementation_->rules;
  if (rules.needsPath && effect.startX == effect.endX && effect.startY == effect.endY) showPathHint();

  SpineMove path{.startX = effect.startX,
                 .startY = effect.startY,
                 .endX = effect.endX,
                 .endY = effect.endY,
                 .xScaleStart = effect.startScaleX,
                 .yScaleStart = effect.startScaleY,
                 .xScaleEnd = effect.endScaleX,
                 .yScaleEnd = effect.endScaleY,
                 .transitTime = Ms(effect.transitTime.value_or(500))};
  if (rules.startsAsRecorded)
    character.getInstance().at(effect.startX, effect.startY).scale(effect.startScaleX, effect.startScaleY);
  else {
    path.startAlpha = effect.startAlpha;
    path.endAlpha = effect.endAlpha;
  }

  const Ms delay{effect.delay.value_or(0)};
  auto run = implementation_->runs.emplace_back(
      std::make_shared<ViewEffect>(character.getInstance(), false, character));
  run->timer = after(delay, [=, name = effect.effectName] {
    character.playAnimation(name);
    character.transition(path);
    run->timer = after(path.transitTime, [=] { character.pauseAnimation(); });
  });
}

bool RecordedEffects::isPlaying(const Object& view) const {
  return std::ranges::any_of(implementation_->runs, [&](auto& run) {
    return run->view == view && (run->move.running() || run->timer.running());
  });
}

void RecordedEffects::stop() {
  for (auto& run : std::exchange(implementation_->runs, {})) run->stop();
}

void RecordedEffects::stop(const Object& view) {
  std::erase_if(implementation_->runs, [&](auto& run) {
    if (run->view == view) run->stop();
    return run->view == view;
  });
}

Group showPathHint() {
  return toast->bubble("Move the character to start position and click start animation button.", 4000ms);
}

}  // namespace app
