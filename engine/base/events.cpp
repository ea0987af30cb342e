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
    std::function<void()> action;
    bool isFromOtherThread;
  };
  std::deque<Event> events;
  int pendingJobs = 0;

  std::mutex hooksMutex;  // also held while `wake` runs, so that a replaced hook is never called again
  LoopHooks hooks;
  std::thread::id mainThread;  // the thread that called `setLoopHooks`
  int blocking = 0;
};

Loop& loop() { return perProcess<Loop>(); }

bool onMainThread() {
  std::lock_guard lock(loop().hooksMutex);
  return std::this_thread::get_id() == loop().mainThread;
}

void report(std::exception_ptr error) {
  std::function<void(std::exception_ptr)> failed;
  {
    std::lock_guard lock(loop().hooksMutex);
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

// ---- Background threads ----

using Job = std::function<void()>;

// The threads live until the process ends. When a job is queued and no thread is idle, a new one starts.
class ThreadPool {
 public:
  void add(Job job) {
    std::lock_guard lock(mutex_);
    queue_.push_back(std::move(job));
    if (idle_ == 0) startThread();
    changed_.notify_all();
  }

 private:
  void startThread() {
    std::thread([this] { run(); }).detach();
    ++idle_;
  }

  void run() {
    std::unique_lock lock(mutex_);
    for (;;) {
      changed_.wait(lock, [&] { return !queue_.empty(); });
      waitForSlot(lock);
      if (queue_.empty()) continue;

      Job job = std::move(queue_.front());
      queue_.pop_front();
      ++busy_;
      if (--idle_ == 0 && !queue_.empty()) startThread();
      lock.unlock();
      job();
      job = nullptr;
      lock.lock();
      --busy_;
      ++idle_;
      ++finished_;
      changed_.notify_all();
    }
  }

  // Limits the number of jobs that run at once. If none of them finishes for a while, they may be waiting for
  // a queued job, so one more is started.
  void waitForSlot(std::unique_lock<std::mutex>& lock) {
    constexpr int busyLimit = 4;
    while (!queue_.empty() && busy_ >= busyLimit) {
      int before = finished_;
      if (!changed_.wait_for(lock, 200ms, [&] { return finished_ != before; })) return;
    }
  }

  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Job> queue_;
  int idle_ = 0, busy_ = 0, finished_ = 0;
};

}  // namespace

void post(std::function<void()> event) {
  bool isFromOtherThread = !onMainThread();
  {
    std::lock_guard lock(loop().mutex);
    loop().events.push_back({std::move(event), isFromOtherThread});
  }
  loop().posted.notify_all();
  std::lock_guard lock(loop().hooksMutex);
  if (loop().hooks.wake) loop().hooks.wake();
}

void inBackground(std::function<void()> work, std::function<void()> done) {
  auto job = [work = std::move(work), done = std::move(done),
              pending = std::make_shared<PendingJob>()]() mutable {
    std::exception_ptr error;
    try {
      work();
    } catch (...) {
      error = std::current_exception();
    }
    // `work` is posted, too, so that its captures are destroyed on the main thread.
    post([work = std::move(work), done = std::move(done), pending = std::move(pending), error]() mutable {
      pending = nullptr;
      if (error) std::rethrow_exception(error);
      if (done) done();
    });
  };
  perProcess<ThreadPool>().add(std::move(job));
}

Blocking::Blocking() {
  if (!onMainThread()) return;
  if (loop().blocking++ == 0 && loop().hooks.beforeBlocking) loop().hooks.beforeBlocking();
}

Blocking::~Blocking() {
  if (!onMainThread() || loop().blocking == 0) return;
  if (--loop().blocking == 0 && loop().hooks.afterBlocking) loop().hooks.afterBlocking();
}

bool runPosted(bool fromOtherThreadsToo) {
  std::unique_lock lock(loop().mutex);
  auto& events = loop().events;
  bool any = false;
  std::size_t skipped = 0;
  for (auto count = events.size(); count > 0 && skipped < events.size(); --count) {
    if (events[skipped].isFromOtherThread && !fromOtherThreadsToo) {
      ++skipped;
      continue;
    }
    any = true;
    auto action = std::move(events[skipped].action);
    events.erase(events.begin() + std::ptrdiff_t(skipped));
    lock.unlock();
    guarded(action);
    action = nullptr;
    lock.lock();
  }
  return any;
}

int pendingWork() {
  std::lock_guard lock(loop().mutex);
  return loop().pendingJobs + int(loop().events.size());
}

PendingJob::PendingJob() {
  std::lock_guard lock(loop().mutex);
  ++loop().pendingJobs;
}

PendingJob::~PendingJob() {
  std::lock_guard lock(loop().mutex);
  --loop().pendingJobs;
}

bool waitForPosted(Ms timeout) {
  std::unique_lock lock(loop().mutex);
  auto time = std::chrono::duration_cast<std::chrono::milliseconds>(std::clamp(timeout, Ms(0), Ms(24h)));
  return loop().posted.wait_for(lock, time, [] { return !loop().events.empty(); });
}

void setLoopHooks(LoopHooks hooks) {
  std::lock_guard lock(loop().hooksMutex);
  loop().hooks = std::move(hooks);
  loop().mainThread = std::this_thread::get_id();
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
