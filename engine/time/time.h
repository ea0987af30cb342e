// Timers, the app's clock and random numbers. All callbacks run on the main thread, one after another.
#pragma once

#include <ctime>
#include <memory>

#include "engine/base/base.h"

namespace engine {

// A handle to a timer. cancel() is always safe: in the callback itself, twice, after the end, and on an empty
// handle. After cancel() the callback never runs again.
class Timer {
 public:
  void cancel();
  bool running() const;
  struct State;
  std::shared_ptr<State> state;
};

// Calls `callback` once, after `wait`. With 0 ms or less it runs in the next frame, never at once.
Timer after(Ms wait, std::function<void()> callback);
Timer every(Ms interval, std::function<void()> callback);  // endless
Timer every(Ms interval, std::function<void(int firing)> callback);

// Fires `times` times. `firing` counts from 1. Firing k is due at start + k * interval.
Timer every(Ms interval, int times, std::function<void(int firing)> callback);

Listener everyFrame(std::function<void()> callback);

// Returns the time on the app's clock, which starts at 0. In a timer's callback this is the exact time at
// which it was due.
Ms now();

// The wall-clock time in seconds since 1970, and the local time as text: `formatTime("%Y-%m-%dT%H:%M:%S")`.
std::int64_t unixTime();
std::string formatTime(const char* format, std::int64_t time = unixTime());

int random(int from, int to);  // from `from` to `to`, both included

// ---- For the loop that drives the app ----

// Runs one frame: advances the clock by `step`, but at most by `longestFrame`, applies transitions, fires
// timers and calls the frame listeners.
void runFrame(Ms step);
inline constexpr std::chrono::milliseconds longestFrame = 100ms;

// Returns the time until the next timer is due, or nothing if there is none. Returns 0 while transitions run
// or there are frame listeners.
std::optional<Ms> timeUntilDue();

void seedRandom(unsigned seed);
void setUnixTime(std::int64_t time);  // from then on it advances with the app's clock

// For transitions: `apply` runs in each frame, before the timers, while something moves. It returns whether
// anything still moves. `motionBegan` reports that something has started to move.
void onMotion(std::function<bool(Ms frameEnd)> apply);
void motionBegan();
long frameNumber();
// Calls `callback` at once, with `now()` set to `moment`.
void runWithClockAt(Ms moment, const std::function<void()>& callback);

}  // namespace engine
