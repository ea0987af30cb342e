// The clock advances frame by frame. Within a frame each timer sees the exact time at which it was due.
#include "engine/time/time.h"

#include <algorithm>
#include <queue>
#include <random>

#include "engine/base/events.h"
#include "engine/base/listeners.h"

namespace engine {

struct Timer::State {
  std::function<void(int)> callback;
  Ms start{}, interval{}, due{};
  int times = 0;  // 0: endless
  int fired = 0;
  long order = 0;      // timers due at the same time fire in the order in which they were started
  long notBefore = 0;  // the first frame in which it may fire
  bool running = true, calling = false;
};

namespace {

using TimerState = std::shared_ptr<Timer::State>;
struct Later {
  bool operator()(const TimerState& a, const TimerState& b) const {
    return a->due != b->due ? a->due > b->due : a->order > b->order;
  }
};

struct AppClock {
  Ms frameEnd{0}, moment{0};
  long frame = 0, timersStarted = 0;
  std::priority_queue<TimerState, std::vector<TimerState>, Later> timers;
  Listeners<void()> frameListeners;
  std::function<bool(Ms)> motion;
  bool moving = false;
  // The date and time at which the app's clock was 0. If it is empty, `unixTime` returns the system's time.
  std::optional<std::int64_t> wallTimeAtStart;
  std::mt19937 generator{std::random_device{}()};
};
AppClock& clock() {
  static AppClock theClock;
  return theClock;
}

void schedule(const TimerState& timer) {
  auto& c = clock();
  if (timer->interval.count() <= 0) {
    timer->due = c.frameEnd;
    timer->notBefore = c.frame + 1;
  } else {
    timer->due = timer->start + timer->interval * (timer->fired + 1);
  }
  c.timers.push(timer);
}

Timer start(Ms interval, int times, std::function<void(int)> callback) {
  auto& c = clock();
  auto timer = std::make_shared<Timer::State>();
  timer->callback = std::move(callback);
  timer->start = c.moment;
  // Intervals below 0.01 ms count as 0: the timer then fires at most once in each frame. Otherwise it could
  // fire endlessly within one frame. NaN counts as 0, too, because it would break the order of the timers.
  timer->interval = interval >= Ms(0.01) ? interval : Ms(0);
  timer->times = times;
  timer->order = ++c.timersStarted;
  schedule(timer);
  return Timer{timer};
}

void fire(const TimerState& timer) {
  ++timer->fired;
  bool last = timer->times && timer->fired >= timer->times;
  if (last) timer->running = false;
  timer->calling = true;
  clock().moment = std::max(clock().moment, timer->due);
  guarded([&] { timer->callback(timer->fired); });
  timer->calling = false;
  if (timer->running)
    schedule(timer);
  else
    timer->callback = nullptr;
}

}  // namespace

void Timer::cancel() {
  if (!state) return;
  state->running = false;
  if (!state->calling) state->callback = nullptr;
}

bool Timer::running() const { return state && state->running; }

Timer after(Ms wait, std::function<void()> callback) {
  return start(wait, 1, [callback = std::move(callback)](int) { callback(); });
}

Timer every(Ms interval, std::function<void()> callback) {
  return start(interval, 0, [callback = std::move(callback)](int) { callback(); });
}

Timer every(Ms interval, std::function<void(int)> callback) {
  return start(interval, 0, std::move(callback));
}

Timer every(Ms interval, int times, std::function<void(int)> callback) {
  return times > 0 ? start(interval, times, std::move(callback)) : Timer();
}

Listener everyFrame(std::function<void()> callback) {
  return clock().frameListeners.add(std::move(callback));
}

Ms now() { return clock().moment; }
long frameNumber() { return clock().frame; }

void runWithClockAt(Ms moment, const std::function<void()>& callback) {
  clock().moment = moment;
  guarded(callback);
}

std::int64_t unixTime() {
  auto& c = clock();
  if (c.wallTimeAtStart) return *c.wallTimeAtStart + static_cast<std::int64_t>(c.moment.count() / 1000);
  return std::time(nullptr);
}

void setUnixTime(std::int64_t time) {
  clock().wallTimeAtStart = time - static_cast<std::int64_t>(clock().moment.count() / 1000);
}

std::string formatTime(const char* format, std::int64_t time) {
  std::time_t seconds = time;
  std::tm local{};
  localtime_r(&seconds, &local);
  char text[128];
  return std::string(text, std::strftime(text, sizeof text, format, &local));
}

int random(int from, int to) {
  return std::uniform_int_distribution(from, std::max(from, to))(clock().generator);
}
void seedRandom(unsigned seed) { clock().generator.seed(seed); }

void onMotion(std::function<bool(Ms)> apply) { clock().motion = std::move(apply); }
void motionBegan() { clock().moving = true; }

void runFrame(Ms step) {
  auto& c = clock();
  Ms begin = c.frameEnd;
  c.frameEnd += std::clamp(step, Ms(0), Ms(longestFrame));
  ++c.frame;

  if (c.moving) c.moving = c.motion(c.frameEnd);

  c.moment = begin;
  std::vector<TimerState> nextFrame;
  while (!c.timers.empty() && (c.timers.top()->due <= c.frameEnd || !c.timers.top()->running)) {
    auto timer = c.timers.top();
    c.timers.pop();
    if (!timer->running) continue;
    if (timer->notBefore > c.frame)
      nextFrame.push_back(timer);
    else
      fire(timer);
  }
  for (auto& timer : nextFrame) c.timers.push(timer);
  c.moment = c.frameEnd;

  c.frameListeners.each(guarded);
}

std::optional<Ms> timeUntilDue() {
  auto& c = clock();
  if (c.moving || !c.frameListeners.empty()) return Ms(0);
  while (!c.timers.empty() && !c.timers.top()->running) c.timers.pop();
  if (c.timers.empty()) return std::nullopt;
  return std::max(Ms(0), c.timers.top()->due - c.frameEnd);
}

}  // namespace engine
