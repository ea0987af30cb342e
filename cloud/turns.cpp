#include "cloud/turns.h"

#include <algorithm>
#include <cmath>

namespace cloud {

static double seconds(std::chrono::steady_clock::duration time) {
  return std::chrono::duration<double>(time).count();
}

double Turns::Guest::hadLately(Clock::time_point now) const {
  return had * std::exp2(-seconds(now - seen) / 10);
}

Turns::Guest& Turns::greet(const std::string& name) {
  auto& guest = guests_[name];
  const auto now = Clock::now();
  guest.had = guest.hadLately(now);
  guest.seen = now;
  ++guest.visits;
  return guest;
}

std::shared_ptr<void> Turns::of(const std::string& who, const std::string& house) {
  std::unique_lock held(lock_);
  if (guests_.size() > 10'000)
    std::erase_if(guests_, [&](auto& each) {
      return !each.second.visits && Clock::now() - each.second.seen > std::chrono::minutes(2);
    });
  Place place{greet(who), greet("house " + (house.empty() ? who : house))};
  waiting_.push_back(&place);
  letIn();
  place.moved.wait(held, [&] { return place.isIn; });
  return {nullptr, [this, &guest = place.guest, &all = place.house, start = Clock::now()](void*) {
            std::lock_guard held(lock_);
            const double took = seconds(Clock::now() - start);
            for (auto* each : {&guest, &all}) {
              each->had += took;
              --each->visits;
            }
            guest.isIn = false;
            ++free_;
            letIn();
          }};
}

void Turns::letIn() {
  while (free_ > 0 && !waiting_.empty()) {
    const auto next = std::ranges::min_element(waiting_, {}, [now = Clock::now()](const Place* place) {
      const double had = place->guest.hadLately(now) + place->house.hadLately(now);
      return std::pair(place->guest.isIn, had - seconds(now - place->came) / 30);
    });
    Place& place = **next;
    if (place.guest.isIn) return;
    waiting_.erase(next);
    place.guest.isIn = place.isIn = true;
    --free_;
    place.moved.notify_one();
  }
}

}  // namespace cloud
