#include "engine/base/events.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/base/process.h"

namespace engine {
namespace {

struct Loop {
  std::mutex mutex;
  std::condition_variable posted;
  struct Event {
    std::function<void()> act;
    bool fromBeside;
  };
  std::deque<Event> events;
  int pending = 0;

  std::mutex hooking;  // held while `wake` runs, so that a loop that has taken its hooks back hears no more
  LoopHooks hooks;
  std::thread::id thread;  // the app's
  int blocking = 0;
};

Loop& loop() { return perProcess<Loop>(); }

bool onAppThread() {
  std::lock_guard lock(loop().hooking);
  return std::this_thread::get_id() == loop().thread;
}

void report(std::exception_ptr error) {
  std::function<void(std::exception_ptr)> failed;
  {
    std::lock_guard lock(loop().hooking);
    failed = loop().hooks.failed;
  }
  try {
    if (failed) return failed(error);
    std::rethrow_exception(error);
  } catch (const std::exception& thrown) {
    print("An event failed: "s + thrown.what());
  } catch (...) {
    print("An event failed.");
  }
}

// ---- The threads beside ----

using Job = std::function<void()>;

struct Crew {
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Job> waiting;
  int idle = 0, busy = 0, finished = 0;

  // With enough of them busy a job waits for its turn. But when none of them gets done, they may be waiting
  // for it.
  void waitForTurn(std::unique_lock<std::mutex>& lock) {
    constexpr int usuallyBusy = 4;
    while (!waiting.empty() && busy >= usuallyBusy) {
      int before = finished;
      if (!changed.wait_for(lock, 200ms, [&] { return finished != before; })) return;
    }
  }
};

void addWorker(Crew& crew);

void workAsOneOf(Crew& crew) {
  std::unique_lock lock(crew.mutex);
  for (;;) {
    crew.changed.wait(lock, [&] { return !crew.waiting.empty(); });
    crew.waitForTurn(lock);
    if (crew.waiting.empty()) continue;

    Job job = std::move(crew.waiting.front());
    crew.waiting.pop_front();
    ++crew.busy;
    if (--crew.idle == 0 && !crew.waiting.empty()) addWorker(crew);
    lock.unlock();
    job();
    job = nullptr;
    lock.lock();
    --crew.busy;
    ++crew.idle;
    ++crew.finished;
    crew.changed.notify_all();
  }
}

void addWorker(Crew& crew) {
  std::thread([&crew] { workAsOneOf(crew); }).detach();
  ++crew.idle;
}

}  // namespace

void post(std::function<void()> event) {
  bool fromBeside = !onAppThread();
  {
    std::lock_guard lock(loop().mutex);
    loop().events.push_back({std::move(event), fromBeside});
  }
  loop().posted.notify_all();
  std::lock_guard lock(loop().hooking);
  if (loop().hooks.wake) loop().hooks.wake();
}

void beside(std::function<void()> work, std::function<void()> done) {
  auto job = [work = std::move(work), done = std::move(done),
              pending = std::make_shared<Pending>()]() mutable {
    std::exception_ptr error;
    try {
      work();
    } catch (...) {
      error = std::current_exception();
    }
    // What the work holds goes back too: it is let go on the thread that it came from.
    post([work = std::move(work), done = std::move(done), pending = std::move(pending), error]() mutable {
      pending = nullptr;
      if (error) std::rethrow_exception(error);
      if (done) done();
    });
  };
  auto& crew = perProcess<Crew>();
  std::lock_guard lock(crew.mutex);
  crew.waiting.push_back(std::move(job));
  if (crew.idle == 0) addWorker(crew);
  crew.changed.notify_all();
}

Blocking::Blocking() {
  if (!onAppThread()) return;
  if (loop().blocking++ == 0 && loop().hooks.beforeBlocking) loop().hooks.beforeBlocking();
}

Blocking::~Blocking() {
  if (!onAppThread() || loop().blocking == 0) return;
  if (--loop().blocking == 0 && loop().hooks.afterBlocking) loop().hooks.afterBlocking();
}

bool runPosted(bool besideToo) {
  std::unique_lock lock(loop().mutex);
  auto& events = loop().events;
  bool any = false;
  std::size_t left = 0;
  for (auto count = events.size(); count > 0 && left < events.size(); --count) {
    if (events[left].fromBeside && !besideToo) {
      ++left;
      continue;
    }
    any = true;
    auto act = std::move(events[left].act);
    events.erase(events.begin() + std::ptrdiff_t(left));
    lock.unlock();
    guarded(act);
    act = nullptr;
    lock.lock();
  }
  return any;
}

int pendingWork() {
  std::lock_guard lock(loop().mutex);
  return loop().pending + int(loop().events.size());
}

Pending::Pending() {
  std::lock_guard lock(loop().mutex);
  ++loop().pending;
}

Pending::~Pending() {
  std::lock_guard lock(loop().mutex);
  --loop().pending;
}

bool waitForPosted(Ms atMost) {
  std::unique_lock lock(loop().mutex);
  auto time = std::chrono::duration_cast<std::chrono::milliseconds>(std::clamp(atMost, Ms(0), Ms(24h)));
  return loop().posted.wait_for(lock, time, [] { return !loop().events.empty(); });
}

void setLoopHooks(LoopHooks hooks) {
  std::lock_guard lock(loop().hooking);
  loop().hooks = std::move(hooks);
  loop().thread = std::this_thread::get_id();
  loop().blocking = 0;
}

void guarded(const std::function<void()>& callback) {
  try {
    callback();
  } catch (...) {
    report(std::current_exception());
  }
}

}  // namespace engine
