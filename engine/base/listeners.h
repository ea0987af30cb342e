// The listeners for one kind of event, for use on the main thread. A listener may add and remove listeners,
// including itself, while it is called.
#pragma once

#include <algorithm>
#include <memory>

#include "engine/base/base.h"

namespace engine {

template <class Function>  // the callbacks' type: void(), bool(const Key&)
class Listeners {
 public:
  Listener add(std::function<Function> callback) {
    auto added = std::make_shared<std::function<Function>>(std::move(callback));
    all_.push_back(added);
    return Listener([this, added] { std::erase(all_, added); });
  }
  bool empty() const { return all_.empty(); }

  // Calls `visit` with each listener, the oldest first. Skips those that were removed meanwhile.
  template <class Visit>
  void each(Visit visit) const {
    for (auto& listener : std::vector(all_))
      if (std::ranges::count(all_, listener)) visit(*listener);
  }

  // Calls `visit` with each listener, the newest first, until a call returns true. This means that the
  // listener has handled the event. Returns false if none has.
  template <class Visit>
  bool anyHandles(Visit visit) const {
    auto all = all_;
    return std::any_of(all.rbegin(), all.rend(), [&](auto& listener) {
      return std::ranges::count(all_, listener) && visit(*listener);
    });
  }

 private:
  std::vector<std::shared_ptr<std::function<Function>>> all_;
};

}  // namespace engine
