// Timers, the clock and chance. Everything runs on one thread; each callback runs to its end before the next.
#pragma once

#include <ctime>
#include <memory>

#include "engine/base/base.h"

namespace engine {

// A handle on a running timer. Cancelling is always safe: inside the own callback, twice, after the end, or
// with nothing at all. What is cancelled never calls back.
class Timer {
 public:
  void cancel();
  bool running() const;
  struct State;
  std::shared_ptr<State> state;
};

// 0 ms or less means the next frame, never now.
Timer after(Ms wait, std::function<void()> callback);
Timer every(Ms interval, std::function<void()> callback);  // without end
Timer every(Ms interval, std::function<void(int firing)> callback);

// Fires `times` times; the callback is told which firing this is, from 1 on. Firing k is due at start + k x
// interval.
Timer every(Ms interval, int times, std::function<void(int firing)> callback);

Listener everyFrame(std::function<void()> callback);

// The app's clock since its start. Inside a callback it is the moment at which the callback was due.
Ms now();

// The time of day, in seconds since 1970, and its local form: timeText("%Y-%m-%dT%H:%M:%S").
std::int64_t clockTime();
std::string timeText(const char* format, std::int64_t time = clockTime());

int random(int from, int to);  // whole numbers, both ends included

// ---- For the loop that drives the app ----

// One frame: the clock moves, transitions are applied and end, timers fire, frame listeners run.
inline constexpr std::chrono::milliseconds longestFrame = 100ms;  // the clock moves no further in one
void passFrame(Ms step);

// How long until something is due; nothing while all is at rest. 0 while something moves every frame.
std::optional<Ms> untilDue();

void seedRandom(unsigned seed);
void setClockTime(std::int64_t time);  // from here on the time of day follows the app's clock

// Transitions: `apply` runs in each frame before the timers while something moves, and says whether anything
// still does.
void onMotion(std::function<bool(Ms frameEnd)> apply);
void motionBegan();
long frameNumber();
void runAt(Ms moment, const std::function<void()>& callback);  // with now() being that moment

}  // namespace engine
