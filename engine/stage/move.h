// Transitions: they animate an object's values to given targets.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// The target values. Values that aren't set don't move.
struct To {
  std::optional<double> x{}, y{}, xScale{}, yScale{}, rotation{}, alpha{}, maskXScale{}, maskYScale{};
};

enum class Easing {
  linear,
  quadIn,
  quadOut,
  quadInOut,
  cubicIn,
  cubicOut,
  cubicInOut,
  sineIn,
  sineOut,
  sineInOut,
  expoIn,
  expoOut,
  expoInOut,
  backIn,
  backOut,
  backInOut,
  thereAndBack  // to the target and back to the start value within one duration
};
using enum Easing;

struct MoveOptions {
  Ms delay{0};  // the object's values at the end of the delay are the start values
  Easing easing = linear;
  std::function<void()> then{};  // called at the end, when the object already has its final values
};

// A handle to a transition. `cancel` leaves the object's values as they are. It does nothing if the
// transition has already ended, or if the handle is empty.
class Move {
 public:
  void cancel();
  bool running() const;  // also during the delay
  struct State;
  std::shared_ptr<State> state;
};

// Starts a transition. If several transitions change the same value, the value follows only the newest
// transition whose delay is over. The older ones continue with their other values, and still call their
// `then`. A transition with a time of 0 ms or less ends in the next frame, or at the end of its delay. If the
// object is removed, its transitions end without calling `then`.
Move move(const Object& object, To to, Ms time = 500ms, MoveOptions options = {});

void stopMoves(const Object& object);  // cancels all its transitions

// The values that the object will have at the end of its transitions. Transitions whose delay isn't over yet
// are ignored.
struct TargetValues {
  double x, y, xScale, yScale, rotation, alpha;
};
TargetValues targetValues(const Object& object);

}  // namespace engine
