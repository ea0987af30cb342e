// Transitions. If several transitions change the same value of an object, only one of them moves it: the one
// that was created last, among those whose delay is over.
#include "engine/stage/move.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr int count = propertyCount;
using Values = std::array<std::optional<double>, count>;  // indexed by `Property`

}  // namespace

struct Move::State {
  Object object;
  Values to;
  std::array<double, count> from{};
  Ms start{}, time{};
  Easing easing{};
  std::function<void()> then;
  long notBefore = 0;  // the number of the earliest frame in which the transition may be applied
  long number = 0;     // a newer transition has a higher number
  bool running = true, begun = false;

  double finalValue(int value) const { return easing == thereAndBack ? from[value] : *to[value]; }
};

namespace {

using Running = std::shared_ptr<Move::State>;

std::vector<Running>& moves() {
  static std::vector<Running> all;
  return all;
}

double ease(Easing easing, double t) {
  auto in = [](Easing kind, double t) {
    switch (kind) {
      case quadIn:
        return t * t;
      case cubicIn:
        return t * t * t;
      case sineIn:
        return 1 - std::cos(t * std::numbers::pi / 2);
      case expoIn:
        return t <= 0 ? 0 : std::pow(2, 10 * (t - 1));
      case backIn:
        return t * t * (2.70158 * t - 1.70158);
      default:
        return t;
    }
  };
  auto inOut = [&](Easing kind, double t) {
    return t < 0.5 ? in(kind, 2 * t) / 2 : 1 - in(kind, 2 - 2 * t) / 2;
  };
  switch (easing) {
    case quadOut:
      return 1 - in(quadIn, 1 - t);
    case cubicOut:
      return 1 - in(cubicIn, 1 - t);
    case sineOut:
      return 1 - in(sineIn, 1 - t);
    case expoOut:
      return 1 - in(expoIn, 1 - t);
    case backOut:
      return 1 - in(backIn, 1 - t);
    case quadInOut:
      return inOut(quadIn, t);
    case cubicInOut:
      return inOut(cubicIn, t);
    case sineInOut:
      return inOut(sineIn, t);
    case expoInOut:
      return inOut(expoIn, t);
    case backInOut:
      return inOut(backIn, t);
    case thereAndBack:
      return std::sin(t * std::numbers::pi);
    default:
      return in(easing, t);
  }
}

void release(Move::State& move) {
  for (auto& mover : move.object.node()->movers)
    if (mover == &move) mover = nullptr;
}

void end(Move::State& move) {
  if (!move.running) return;
  move.running = false;
  release(move);
  move.then = nullptr;
}

void begin(Move::State& move) {
  move.begun = true;
  Node& node = *move.object.node();
  for (int i = 0; i < count; ++i) {
    if (!move.to[i] || (node.movers[i] && node.movers[i]->number > move.number)) continue;
    move.from[i] = node.values[i];
    node.movers[i] = &move;
  }
}

void apply(Move::State& move, Ms frameEnd) {
  Node& node = *move.object.node();
  double t = move.time.count() <= 0 ? 1 : std::min(1.0, (frameEnd - move.start) / move.time);
  bool atEnd = t >= 1;
  double progress = ease(move.easing, t);
  for (int i = 0; i < count; ++i) {
    if (node.movers[i] != &move) continue;
    node.values[i] = atEnd ? move.finalValue(i) : move.from[i] + (*move.to[i] - move.from[i]) * progress;
  }
  node.changed();
}

// Advances all transitions to the end of the frame and calls the completions in chronological order. If a
// completion starts the next transition of a chain, that one starts at the time of the completion, within the
// same frame.
bool advanceMoves(Ms frameEnd) {
  auto& all = moves();
  // Returns the time that the clock shows while the transition's completion runs. For a transition without
  // duration, this is the time at which the current frame begins, or the end of the transition's delay if
  // that is later.
  auto endOf = [frameBegin = now()](const Running& move) {
    return move->time > Ms(0) ? move->start + move->time : std::max(move->start, frameBegin);
  };
  for (bool again = true; again;) {
    again = false;
    std::vector<Running> done;
    for (std::size_t i = 0; i < all.size(); ++i) {
      auto& move = *all[i];
      if (!move.object.exists()) end(move);
      if (!move.running || move.notBefore > frameNumber() || move.start > frameEnd) continue;
      if (!move.begun) begin(move);
      apply(move, frameEnd);
      if (move.start + move.time <= frameEnd) done.push_back(all[i]);
    }
    std::ranges::stable_sort(done, {}, endOf);
    for (auto& move : done) {
      if (!move->running || !move->object.exists()) continue;  // cancelled by an earlier completion
      move->running = false;
      release(*move);
      if (auto then = std::exchange(move->then, nullptr)) {
        runWithClockAt(endOf(move), then);
        again = true;
      }
    }
  }
  std::erase_if(all, [](const Running& move) { return !move->running; });
  return !all.empty();
}

}  // namespace

void Move::cancel() {
  if (state) end(*state);
}

bool Move::running() const { return state && state->running && state->object.exists(); }

Move move(const Object& object, To to, Ms time, MoveOptions options) {
  if (!object.exists()) return {};
  [[maybe_unused]] static const bool isRegistered = [] {
    onMotion(advanceMoves);
    return true;
  }();
  static long lastNumber = 0;
  auto state = std::make_shared<Move::State>();
  state->number = ++lastNumber;
  state->object = object;
  state->to = {to.x, to.y, to.xScale, to.yScale, to.rotation, to.alpha, to.maskXScale, to.maskYScale};
  // An extremely short transition is treated like one without duration, which ends in the next frame at the
  // earliest. Otherwise an endless chain of them would never leave the current frame.
  state->time = time >= Ms(0.01) ? time : Ms(0);
  state->start = now() + std::max(Ms(0), options.delay);
  state->easing = options.easing;
  state->then = std::move(options.then);
  if (state->time.count() <= 0) state->notBefore = frameNumber() + 1;
  if (options.delay.count() <= 0) begin(*state);
  moves().push_back(state);
  motionBegan();
  return Move{state};
}

void stopMoves(const Object& object) {
  for (auto& move : std::vector(moves()))
    if (move->object == object) end(*move);
}

TargetValues targetValues(const Object& object) {
  Node* node = object.node();
  if (!node) return {};
  auto finalOf = [&](Property which) {
    int i = static_cast<int>(which);
    return node->movers[i] ? node->movers[i]->finalValue(i) : node->values[i];
  };
  return {finalOf(Property::x),      finalOf(Property::y),        finalOf(Property::xScale),
          finalOf(Property::yScale), finalOf(Property::rotation), finalOf(Property::alpha)};
}

}  // namespace engine
