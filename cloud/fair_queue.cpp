#include "cloud/fair_queue.h"

#include <algorithm>
#include <chrono>

#include "cloud/errors.h"

namespace cloud {

double FairQueue::now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void FairQueue::Usage::arrive(double now, double baseline) {
  ++requests;
  used = std::max(used, baseline - active * now);
}

void FairQueue::Usage::start(double now) {
  ++active;
  used -= now;
}

void FairQueue::Usage::finish(double until) {
  used += until;
  --active;
  --requests;
}

FairQueue::Slot::Slot(FairQueue& queue, const Requester& requester) : queue_(queue) {
  std::unique_lock lock(queue.mutex_);
  const double now = queue.clock_();
  group_ = &queue.groups_[requester.group];
  member_ = &group_->members[requester.name];
  group_->arrive(now, queue.baseline_);
  member_->arrive(now, group_->baseline);
  queue.waiting_.push_back(this);
  queue.assignSlots();
  while (!assigned_.wait_for(lock, std::chrono::seconds(1), [&] { return isAssigned_; }))
    if (!requester.isConnected()) {
      queue.waiting_.remove(this);
      --group_->requests;
      --member_->requests;
      throw HttpError{400};
    }
}

FairQueue::Slot::~Slot() {
  std::lock_guard lock(queue_.mutex_);
  const double until = isUncounted_ ? since_ : queue_.clock_();
  group_->finish(until);
  member_->finish(until);
  ++queue_.freeSlots_;
  queue_.assignSlots();
  if (queue_.waiting_.empty()) queue_.removeIdle();
}

int FairQueue::waitingCount() {
  std::lock_guard lock(mutex_);
  return int(waiting_.size());
}

void FairQueue::assignSlots() {
  const double now = clock_();
  while (freeSlots_ > 0) {
    Slot* next = nullptr;
    for (auto* slot : waiting_) {
      if (slot->member_->active || (freeSlots_ == 1 && slot->group_->active)) continue;
      const auto used = [&](const Slot& slot) {
        return std::pair(slot.group_->total(now), slot.member_->total(now));
      };
      if (!next || used(*slot) < used(*next)) next = slot;
    }
    if (!next) return;
    baseline_ = std::max(baseline_, next->group_->total(now));
    next->group_->baseline = std::max(next->group_->baseline, next->member_->total(now));
    next->group_->start(now);
    next->member_->start(now);
    next->since_ = now;
    next->isAssigned_ = true;
    waiting_.remove(next);
    --freeSlots_;
    next->assigned_.notify_one();
  }
}

// Forgets groups and members that have no requests, so that their number doesn't grow forever. This is only
// done while nobody waits, because then it doesn't matter how much they have used the queue.
void FairQueue::removeIdle() {
  const auto isIdle = [](const auto& each) { return each.second.requests == 0; };
  std::erase_if(groups_, isIdle);
  for (auto& [name, group] : groups_) std::erase_if(group.members, isIdle);
}

}  // namespace cloud
