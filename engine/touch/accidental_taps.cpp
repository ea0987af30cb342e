#include "engine/touch/accidental_taps.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/time/time.h"
#include "engine/touch/hit_test.h"

namespace engine {
namespace {

// A finger that is down or went up less than a second ago. `pressable` contains the objects near the finger
// that are protected against accidental taps, but that this finger may press.
struct RecentTouch {
  int finger;
  double x, y;
  std::vector<Object> pressable;
  Ms began = now();
  std::optional<Ms> lifted{};

  // A finger that stays down isn't tapping. It may hold the tablet, and doesn't block the other hand.
  bool isResting() const { return !lifted && now() - began >= 1s; }
};

// An object that is protected against accidental taps.
struct ProtectedObject {
  Object object;
  bool acceptsPersistence = false;  // after two seconds of continued tapping, the taps count
  std::optional<Ms> appearedAt{};   // only set if it has appeared where a finger was tapping
};

struct TapState {
  std::vector<ProtectedObject> protectedObjects;
  std::vector<RecentTouch> recentTouches;
};
TapState& tapState() {
  static TapState state;
  return state;
}

bool isNear(const Object& object, double x, double y) {
  auto [xNearest, yNearest] = nearestOn(object, x, y);
  return std::hypot(x - xNearest, y - yNearest) <= 40;
}

// Returns whether a touch at this point may be on the same button as a recent touch. A touch further away is
// deliberate, even if both are on the same large object.
bool isSameSpot(const RecentTouch& recent, double x, double y) {
  constexpr double widestButton = 250;
  return std::hypot(recent.x - x, recent.y - y) <= widestButton;
}

// Whether a finger that goes down at this point may press the object. If the object has appeared where
// fingers are tapping, they have to pause first.
bool mayPress(ProtectedObject& entry, double x, double y) {
  auto& [object, acceptsPersistence, appearedAt] = entry;
  const auto& recentTouches = tapState().recentTouches;
  const auto earlierTouch = std::ranges::find_if(recentTouches | std::views::reverse, [&](auto& recent) {
    return !recent.isResting() && isSameSpot(recent, x, y) && isNear(entry.object, recent.x, recent.y) &&
           !std::ranges::count(recent.pressable, entry.object);
  });
  if (earlierTouch == recentTouches.rend())
    appearedAt.reset();
  else if (!appearedAt)
    appearedAt = earlierTouch->lifted.value_or(now());
  return !appearedAt || (acceptsPersistence && now() - *appearedAt >= 2s);
}

}  // namespace

bool isDeliberatePress(const Object& target, int finger, double x, double y) {
  auto& state = tapState();
  std::erase_if(state.protectedObjects, [](auto& entry) { return !entry.object.exists(); });
  std::erase_if(state.recentTouches, [&](auto& recent) {
    return recent.lifted ? now() - *recent.lifted >= 1s : recent.finger == finger;
  });
  RecentTouch recentTouch{finger, x, y, {}};
  for (auto& entry : state.protectedObjects) {
    // A touch that just misses the object counts as a touch on it. So tapping alternately on the object and
    // beside it doesn't count as the pause that `mayPress` requires.
    if (!isNear(entry.object, x, y)) continue;
    if (!isReachable(entry.object, x, y))
      entry.appearedAt.reset();
    else if (mayPress(entry, x, y))
      recentTouch.pressable.push_back(entry.object);
  }
  const bool mayPressTarget = std::ranges::count(recentTouch.pressable, target) > 0;
  state.recentTouches.push_back(std::move(recentTouch));
  return mayPressTarget || !std::ranges::count(state.protectedObjects, target, &ProtectedObject::object);
}

void noteLift(int finger) {
  for (auto& recent : tapState().recentTouches)
    if (recent.finger == finger && !recent.lifted) recent.lifted = now();
}

Object ignoreAccidentalTaps(const Object& object) {
  if (object.exists()) tapState().protectedObjects.push_back({object});
  return object;
}
Object ignoreAccidentalTapsAtFirst(const Object& object) {
  if (object.exists()) tapState().protectedObjects.push_back({object, true});
  return object;
}
void forgetRecentTaps() { tapState().recentTouches.clear(); }

}  // namespace engine
