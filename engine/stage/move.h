// Transitions: they take an object's values to given ones over a time.
#pragma once

#include "engine/stage/object.h"

namespace engine {

// Only the values that are named move.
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
  thereAndBack  // to the target and back within the one duration, ending on what it started from
};
using enum Easing;

struct Way {
  Ms delay{0};  // the start values are read when it is over
  Easing easing = linear;
  std::function<void()> then{};  // when the object holds exactly the given numbers
};

// A handle on a transition. Cancelling leaves the object where it is, and is always safe.
class Move {
 public:
  void cancel();
  bool running() const;  // from the call on, the delay included
  struct State;
  std::shared_ptr<State> state;
};

// The newest transition of a value owns it, from the end of its delay on; an older one goes on with its other
// values and still completes. 0 ms or less ends in the next frame. Removing the object ends it silently.
Move move(const Object& object, To to, Ms time = 500ms, Way way = {});

void stopMoves(const Object& object);  // cancels all that move it

// Where the object is going: its present values, and the targets of those that move.
struct Heading {
  double x, y, xScale, yScale, rotation, alpha;
};
Heading heading(const Object& object);

}  // namespace engine
