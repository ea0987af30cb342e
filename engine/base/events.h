// The event loop and background work. Queued events and `done` callbacks run later on the main thread, never
// inside the call that queued them or started the work.
#pragma once

#include <memory>

#include "engine/base/base.h"

namespace engine {

// Queues `event` for the main thread. May be called from any thread.
void post(std::function<void()> event);

// Runs `work` on a background thread, then `done` on the main thread. If `work` throws, the loop's `failed`
// hook gets the exception instead.
void inBackground(std::function<void()> work, std::function<void()> done);

// The same for `work` with a result: `inBackground([] { return pack(); }, [](bool ok) { ... })`
template <class Work, class Done>
requires(!std::is_void_v<std::invoke_result_t<Work>>) void inBackground(Work work, Done done) {
  auto result = std::make_shared<std::optional<std::invoke_result_t<Work>>>();
  inBackground(
      std::function<void()>([result, work = std::move(work)]() mutable { result->emplace(work()); }),
      std::function<void()>([result, done = std::move(done)]() mutable { done(std::move(**result)); }));
}

// Marks a scope that blocks the main thread on purpose: pending changes are painted first, and touches that
// begin meanwhile are dropped.
class Blocking {
 public:
  Blocking();
  ~Blocking();
  Blocking(const Blocking&) = delete;
  Blocking& operator=(const Blocking&) = delete;
};

// ---- For the loop that drives the app (the window, a test, a service) ----

// Runs all events queued so far; returns false if there were none. `fromOtherThreadsToo`: false leaves
// events from other threads in the queue, for tests.
bool runPosted(bool fromOtherThreadsToo = true);

// Returns the number of queued events and unfinished background jobs. Timers don't count.
int pendingWork();

// Represents a job for `pendingWork`, such as a network request: it counts as unfinished while this object
// exists.
class PendingJob {
 public:
  PendingJob();
  ~PendingJob();
  PendingJob(const PendingJob&) = delete;
  PendingJob& operator=(const PendingJob&) = delete;
};

// Blocks until an event is queued or the timeout has passed; returns true if one is queued.
bool waitForPosted(Ms timeout);

struct LoopHooks {
  std::function<void()> wake{};  // called after each `post`, on the posting thread
  std::function<void()> beforeBlocking{};
  std::function<void()> afterBlocking{};
  std::function<void(std::exception_ptr)> failed{};  // after an exception; by default it is logged
};
void setLoopHooks(LoopHooks hooks);  // the calling thread becomes the main thread

// Runs a callback. An exception in it is passed to the loop's `failed` hook, and the caller continues.
void guarded(const std::function<void()>& callback);

}  // namespace engine
