#include "cloud/turns.h"

#include <algorithm>
#include <chrono>

#include "cloud/answers.h"

namespace cloud {

double Turns::now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void Turns::Share::greet(double now, double least) {
  ++visits;
  had = std::max(had, least - in * now);
}

void Turns::Share::enter(double now) {
  ++in;
  had -= now;
}

void Turns::Share::leave(double until) {
  had += until;
  --in;
  --visits;
}

Turns::Turn::Turn(Turns& turns, const Visitor& visitor) : turns_(turns) {
  std::unique_lock held(turns.lock_);
  const double now = turns.clock_();
  house_ = &turns.houses_[visitor.house];
  visitor_ = &house_->visitors[visitor.name];
  house_->greet(now, turns.least_);
  visitor_->greet(now, house_->least);
  turns.waiting_.push_back(this);
  turns.letIn();
  while (!moved_.wait_for(held, std::chrono::seconds(1), [&] { return isIn_; }))
    if (!visitor.isThere()) {
      turns.waiting_.remove(this);
      --house_->visits;
      --visitor_->visits;
      throw HttpError{400};
    }
}

Turns::Turn::~Turn() {
  std::lock_guard held(turns_.lock_);
  const double until = isFree_ ? since_ : turns_.clock_();
  house_->leave(until);
  visitor_->leave(until);
  ++turns_.free_;
  turns_.letIn();
  if (turns_.waiting_.empty()) turns_.forget();
}

int Turns::waiting() {
  std::lock_guard held(lock_);
  return int(waiting_.size());
}

void Turns::letIn() {
  const double now = clock_();
  while (free_ > 0) {
    Turn* next = nullptr;
    for (auto* turn : waiting_) {
      if (turn->visitor_->in || (free_ == 1 && turn->house_->in)) continue;
      const auto had = [&](const Turn& turn) {
        return std::pair(turn.house_->by(now), turn.visitor_->by(now));
      };
      if (!next || had(*turn) < had(*next)) next = turn;
    }
    if (!next) return;
    least_ = std::max(least_, next->house_->by(now));
    next->house_->least = std::max(next->house_->least, next->visitor_->by(now));
    next->house_->enter(now);
    next->visitor_->enter(now);
    next->since_ = now;
    next->isIn_ = true;
    waiting_.remove(next);
    --free_;
    next->moved_.notify_one();
  }
}

// As long as nobody waits, nobody has had too much.
void Turns::forget() {
  const auto hasLeft = [](const auto& each) { return each.second.visits == 0; };
  std::erase_if(houses_, hasLeft);
  for (auto& [name, house] : houses_) std::erase_if(house.visitors, hasLeft);
}

}  // namespace cloud
