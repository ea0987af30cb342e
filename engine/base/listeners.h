// Keeps those who listen to one kind of event, on the app's thread. A listener may add and remove others,
// itself too, while it hears an event.
#pragma once

#include <algorithm>
#include <memory>

#include "engine/base/base.h"

namespace engine {

template <class Heard>  // a function's type: void(), bool(const Key&)
class Listeners {
 public:
  Listener add(std::function<Heard> heard) {
    auto kept = std::make_shared<std::function<Heard>>(std::move(heard));
    all_.push_back(kept);
    return Listener([this, kept] { std::erase(all_, kept); });
  }
  bool empty() const { return all_.empty(); }

  // Hands over each that is still there when its turn comes, the oldest first.
  template <class Visit>
  void each(Visit visit) const {
    for (auto& listener : std::vector(all_))
      if (std::ranges::count(all_, listener)) visit(*listener);
  }

  // The newest first, until one has taken the event.
  template <class Visit>
  bool newestTakes(Visit visit) const {
    auto all = all_;
    return std::any_of(all.rbegin(), all.rend(), [&](auto& listener) {
      return std::ranges::count(all_, listener) && visit(*listener);
    });
  }

 private:
  std::vector<std::shared_ptr<std::function<Heard>>> all_;
};

}  // namespace engine
