// How work beside the app's one thread comes back to it: always later, never inside the call that started it.
#pragma once

#include <memory>

#include "engine/base/base.h"

namespace engine {

// Runs `event` on the app's thread, after what is running now. May be called from any thread.
void post(std::function<void()> event);

// Runs `work` on a thread beside, then `done` on the app's thread.
void beside(std::function<void()> work, std::function<void()> done);

// The same with a result: beside([] { return pack(); }, [](bool ok) { ... });
template <class Work, class Done>
requires(!std::is_void_v<std::invoke_result_t<Work>>) void beside(Work work, Done done) {
  auto result = std::make_shared<std::optional<std::invoke_result_t<Work>>>();
  beside(std::function<void()>([result, work = std::move(work)]() mutable { result->emplace(work()); }),
         std::function<void()>([result, done = std::move(done)]() mutable { done(std::move(**result)); }));
}

// Marks a call that blocks the app's thread on purpose: what has changed is painted first, and touches that
// begin meanwhile are dropped.
class Blocking {
 public:
  Blocking();
  ~Blocking();
  Blocking(const Blocking&) = delete;
  Blocking& operator=(const Blocking&) = delete;
};

// ---- For the loop that drives the app (the window, a test, a service) ----

// Runs what has been posted so far; false when there was nothing. A test may let what comes from other
// threads wait.
bool runPosted(bool besideToo = true);

// Work that runs beside or has been posted and not yet run. 0: nothing will come by itself.
int pendingWork();

// Counts as pending work while it stands: a request that the network is busy with.
class Pending {
 public:
  Pending();
  ~Pending();
  Pending(const Pending&) = delete;
  Pending& operator=(const Pending&) = delete;
};

// Blocks until something has been posted or the time is over; true when something is there.
bool waitForPosted(Ms atMost);

struct LoopHooks {
  std::function<void()> wake{};  // called from any thread when something was posted
  std::function<void()> beforeBlocking{};
  std::function<void()> afterBlocking{};
  std::function<void(std::exception_ptr)> failed{};  // an event threw; without a hook it is printed
};
void setLoopHooks(LoopHooks hooks);

// Runs a callback so that an error it throws ends that callback alone and reaches the loop's `failed` hook.
void guarded(const std::function<void()>& callback);

}  // namespace engine
