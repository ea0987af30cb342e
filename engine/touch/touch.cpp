// Hit testing, and the delivery of touches, taps and keys.
#include "engine/touch/touch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <ranges>
#include <tuple>

#include "engine/base/error_context.h"
#include "engine/base/events.h"
#include "engine/base/listeners.h"
#include "engine/base/platform.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "engine/touch/accidental_taps.h"
#include "engine/touch/hit_test.h"

namespace engine {
namespace {

struct Finger {
  double xStart = 0, yStart = 0, x = 0, y = 0;
  Ms began{0};
  bool movedTooFar = false;      // for a tap
  bool isIgnored = false;        // its press was accidental, or the object that had captured it was removed
  bool wasReachable = false;     // whether the button that captured it could be touched after its press
  Object holder;                 // has captured the touch
  std::vector<Object> tapChain;  // the listeners for a tap when the finger went down, topmost first
};

// A finger that is down or went up less than a second ago, and the protected objects that it may press.
struct RecentTouch {
  int finger;
  double x, y;
  std::vector<Object> pressable;
  std::optional<Ms> lifted{};
};

// An object that is protected against accidental taps.
struct ProtectedObject {
  Object object;
  bool acceptsPersistence = false;  // after two seconds of continued tapping
  std::optional<Ms> appearedAt{};   // if a finger was tapping there
};

struct InputState {
  std::map<int, Finger> fingers;
  std::vector<ProtectedObject> protectedObjects;
  std::vector<RecentTouch> recentTouches;
  Object capturesAll;  // has captured all touches
  bool isMultiTouchAllowed = false;
  int taps = 0;
  Ms lastTap{-1e9};
  Object lastTapped;
  std::function<void(const Object&)> beforePress;
  Listeners<bool(const Key&)> keyListeners;
  Listeners<void()> shakeListeners;
};
InputState& inputState() {
  static InputState state;
  return state;
}

bool inBox(const Node& node, double x, double y) {
  return node.width > 0 && node.height > 0 && x >= 0 && y >= 0 && x < node.width && y < node.height;
}

bool isMaskedOut(Node& node, double x, double y) {
  auto [u, v] = node.maskTransform().inverse()(x, y);
  if (u < 0 || v < 0 || u >= node.mask->width || v >= node.mask->height) return true;
  if (!node.maskPixels)
    node.maskPixels = std::make_shared<Pixels>(node.mask->pixels(node.mask->supported({})));
  auto& pixels = *node.maskPixels;
  if (!pixels.width) return false;
  int column = std::min(pixels.width - 1, int(u / node.mask->width * pixels.width));
  int row = std::min(pixels.height - 1, int(v / node.mask->height * pixels.height));
  return (pixels.rgba[std::size_t(row) * pixels.width + column] & 0xff) < 128;
}

// Converts from the parent's units to the node's own: the inverse of node.transform(), but without a matrix,
// since this runs for thousands of nodes. Returns false if the node is scaled to nothing.
bool toLocal(const Node& node, double& x, double& y) {
  if (node.transformOverride) {
    std::tie(x, y) = node.transform().inverse()(x, y);
    return node.transformOverride->determinant() != 0;
  }
  double xScale = node[Property::xScale], yScale = node[Property::yScale];
  if (xScale == 0 || yScale == 0) return false;
  x -= node[Property::x];
  y -= node[Property::y];
  if (double degrees = node[Property::rotation]; degrees != 0) {
    double turn = degrees * std::numbers::pi / 180, cosine = std::cos(turn), sine = std::sin(turn);
    std::tie(x, y) = std::pair(cosine * x + sine * y, cosine * y - sine * x);
  }
  x /= xScale;
  y /= yScale;
  if (!node.isGroup) {
    x += node.anchor.x * node.width;
    y += node.anchor.y * node.height;
  }
  return true;
}

// A quick test that needs no division: true if the point is outside of an unrotated object. Nearly all
// objects are unrotated.
bool misses(const Node& node, double x, double y) {
  if (node.isGroup || node.transformOverride || node[Property::rotation] != 0) return false;
  const double width = node.width * node[Property::xScale], height = node.height * node[Property::yScale];
  const double right = x - node[Property::x] + node.anchor.x * width,
               down = y - node[Property::y] + node.anchor.y * height;
  return right * (width - right) < 0 || down * (height - down) < 0;
}

bool hasListener(const Node& node) { return node.touched || node.tapped || node.swallows; }

// Collects the objects with listeners at a point, topmost first. `x` and `y` are in the parent's units.
// `mustKnowHit`: a parent has a listener, so children without one count, too. Returns true if anything
// visible was hit: a group is hit if a child is.
bool collect(Node& node, double x, double y, double alpha, bool mustKnowHit, std::vector<Object>& found) {
  if (!node.visible || (!mustKnowHit && !node.listenerCount)) return false;
  alpha = node.touchableWhenClear ? 1 : alpha * node[Property::alpha];
  if (!toLocal(node, x, y)) return false;
  bool hit = false;
  if (node.isGroup) {
    if (node.isClipped) {
      auto [cutX, cutY] = node.anchorOffset().inverse()(x, y);
      if (!inBox(node, cutX, cutY)) return false;
    }
    if (node.mask && isMaskedOut(node, x, y)) return false;
    bool needsHits = mustKnowHit || hasListener(node);
    for (Node* child = node.highest; child; child = child->below)
      if (child->visible && (needsHits || child->listenerCount) && !misses(*child, x, y))
        hit |= collect(*child, x, y, alpha, needsHits, found);
  } else {
    hit = inBox(node, x, y) && alpha > 0;
  }
  if (hit && hasListener(node)) found.emplace_back(&node);
  return hit;
}

std::vector<Object> hitTest(double x, double y) {
  std::vector<Object> found;
  collect(floatingRoot(), x, y, 1, false, found);
  collect(stage(), x, y, 1, false, found);
  return found;
}

std::pair<double, double> nearestOn(const Object& object, double x, double y) {
  const Box box = object.bounds();
  auto within = [](double low, double high, double value) {
    return high - low > 2 ? std::clamp(value, low + 1, high - 1) : (low + high) / 2;
  };
  return {within(box.left, box.right, x), within(box.top, box.bottom, y)};
}

// Returns whether the object can be touched at its point that is nearest to (x, y): it is neither hidden nor
// covered there.
bool isReachable(const Object& object, double x, double y) {
  std::tie(x, y) = nearestOn(object, x, y);
  for (auto& candidate : hitTest(x, y)) {
    const Node& node = *candidate.node();
    if (candidate == object) return true;
    if (node.swallows || node.isButton) return false;
  }
  return false;
}

bool isNear(const Object& object, double x, double y) {
  auto [xNearest, yNearest] = nearestOn(object, x, y);
  return std::hypot(x - xNearest, y - yNearest) <= 40;
}

// Whether both touches may be on the same button. If they are further apart, the second one was aimed, even
// if it is on the same large object.
bool isSameSpot(const RecentTouch& recent, double x, double y) {
  constexpr double widestButton = 250;
  return std::hypot(recent.x - x, recent.y - y) <= widestButton;
}

// Whether a finger that goes down at this point may press the object. If the object has appeared where
// fingers are tapping, they have to pause first.
bool mayPress(ProtectedObject& entry, double x, double y) {
  auto& [object, acceptsPersistence, appearedAt] = entry;
  const auto& recentTouches = inputState().recentTouches;
  const auto earlierTouch = std::ranges::find_if(recentTouches | std::views::reverse, [&](auto& recent) {
    return isSameSpot(recent, x, y) && isNear(entry.object, recent.x, recent.y) &&
           !std::ranges::count(recent.pressable, entry.object);
  });
  if (earlierTouch == recentTouches.rend())
    appearedAt.reset();
  else if (!appearedAt)
    appearedAt = earlierTouch->lifted.value_or(now());
  return !appearedAt || (acceptsPersistence && now() - *appearedAt >= 2s);
}

// Called when a finger goes down. Returns whether its press on `target` is deliberate, and remembers which
// protected objects near the finger it may press.
bool isDeliberate(const Object& target, int finger, double x, double y) {
  auto& input = inputState();
  std::erase_if(input.protectedObjects, [](auto& entry) { return !entry.object.exists(); });
  std::erase_if(input.recentTouches, [&](auto& recent) {
    return recent.lifted ? now() - *recent.lifted >= 1s : recent.finger == finger;
  });
  RecentTouch recentTouch{finger, x, y, {}};
  for (auto& entry : input.protectedObjects) {
    if (!isNear(entry.object, x, y)) continue;  // includes near misses, which don't end the tapping
    if (!isReachable(entry.object, x, y))
      entry.appearedAt.reset();
    else if (mayPress(entry, x, y))
      recentTouch.pressable.push_back(entry.object);
  }
  const bool mayPressTarget = std::ranges::count(recentTouch.pressable, target) > 0;
  input.recentTouches.push_back(std::move(recentTouch));
  return mayPressTarget || !std::ranges::count(input.protectedObjects, target, &ProtectedObject::object);
}

std::string describe(const Object& object) {
  std::string what = object.node()->content ? object.node()->content->describe() : "a group";
  return object.name().empty() ? what : object.name() + " (" + what + ")";
}

template <class Event>
bool deliver(const char* kind, const Handler<Event>& handler, const Event& event) {
  if (!handler) return false;
  bool isHandled = true;  // also if the handler throws
  guarded([&, running = handler] {
    ErrorContext here([&] { return kind + describe(event.target); });
    isHandled = running(event);
  });
  return isHandled;
}

void deliverTap(const Finger& finger) {
  auto& input = inputState();
  Object target = finger.tapChain.empty() ? Object() : finger.tapChain.front();
  input.taps = target == input.lastTapped && now() - input.lastTap <= quickTap ? input.taps + 1 : 1;
  input.lastTap = now();
  input.lastTapped = target;
  if (!target.exists()) return;
  for (auto& object : finger.tapChain) {
    if (!object.exists()) continue;
    bool last = object.node()->swallows;
    if (deliver("a tap on ", object.node()->tapped, Tap{input.taps, finger.x, finger.y, object}) || last)
      return;
  }
}

}  // namespace

bool Touch::movedBy(double units) const {
  return std::abs(x - xStart) > units || std::abs(y - yStart) > units;
}

void Touch::capture() const {
  auto finger = inputState().fingers.find(id);
  if (finger != inputState().fingers.end() && target.exists()) finger->second.holder = target;
}

void Touch::release() const {
  auto finger = inputState().fingers.find(id);
  if (finger != inputState().fingers.end()) finger->second.holder = {};
  if (inputState().capturesAll == target) inputState().capturesAll = {};
}

bool Touch::isCaptured() const {
  auto finger = inputState().fingers.find(id);
  return finger != inputState().fingers.end() && target.node() && finger->second.holder == target;
}

bool Touch::isOnTarget() const { return isCaptured() && (!movedBy(tapSlack) || target.bounds().holds(x, y)); }

bool hasCapturedTouch(const Object& object) {
  auto& input = inputState();
  if (input.fingers.empty()) return false;
  return input.capturesAll == object ||
         std::ranges::any_of(input.fingers, [&](auto& entry) { return entry.second.holder == object; });
}

void captureAllTouches(const Object& object) { inputState().capturesAll = object; }
void releaseAllTouches() { inputState().capturesAll = {}; }
void allowMultiTouch(bool allow) { inputState().isMultiTouchAllowed = allow; }
void onBeforePress(std::function<void(const Object&)> act) { inputState().beforePress = std::move(act); }

// Returns the objects that get a finger's next event, topmost first.
static std::vector<Object> targetsOf(Finger& finger) {
  const Object& all = inputState().capturesAll;
  if (all.exists()) return {all};
  if (finger.holder.exists()) return {finger.holder};
  if (finger.holder.node()) {
    finger.holder = {};
    finger.isIgnored = true;
  }
  return finger.isIgnored ? std::vector<Object>() : hitTest(finger.x, finger.y);
}

static bool isPressedAlready(const Object& button) {
  constexpr Ms together = 100ms;
  const auto pressesToo = [&](auto& entry) {
    return entry.second.holder == button && now() - entry.second.began < together;
  };
  return button.node() && button.node()->isButton && std::ranges::any_of(inputState().fingers, pressesToo);
}

// Handles a finger that goes down. Returns false if the press isn't delivered.
static bool press(int id, Finger& finger, std::vector<Object>& targets) {
  auto& input = inputState();
  const Object target = targets.empty() ? Object() : targets.front();
  if (!isDeliberate(target, id, finger.x, finger.y) || isPressedAlready(target)) {
    finger.isIgnored = true;
    return false;
  }
  finger.tapChain = targets;
  std::erase_if(finger.tapChain,
                [](const Object& object) { return !object.node()->tapped && !object.node()->swallows; });
  std::erase_if(targets,
                [](const Object& object) { return !object.node()->touched && !object.node()->swallows; });
  if (input.beforePress) guarded([&] { input.beforePress(targets.empty() ? Object() : targets.front()); });
  return input.fingers.contains(id);  // ending text input may have opened an alert
}

static void lift(int id, bool isCancelled) {
  auto& input = inputState();
  for (auto& recent : input.recentTouches)
    if (recent.finger == id && !recent.lifted) recent.lifted = now();
  auto found = input.fingers.find(id);  // a handler may have cancelled all touches
  if (found == input.fingers.end()) return;
  Finger lifted = std::move(found->second);
  input.fingers.erase(found);
  if (!isCancelled && !lifted.movedTooFar) deliverTap(lifted);
}

void touchEvent(int id, Phase phase, double x, double y) {
  auto& input = inputState();
  // If the object that captured all touches was removed, the rest of these touches is ignored.
  if (input.capturesAll.node() && !input.capturesAll.exists()) {
    input.capturesAll = {};
    for (auto& [_, finger] : input.fingers) finger.isIgnored = true;
  }
  if (phase == Phase::began) {
    if (!input.isMultiTouchAllowed && !input.fingers.empty()) return;
    input.fingers[id] = {
        .xStart = x, .yStart = y, .x = x, .y = y, .began = now(), .holder = {}, .tapChain = {}};
  }
  auto found = input.fingers.find(id);
  if (found == input.fingers.end()) return;
  Finger& finger = found->second;
  finger.x = x;
  finger.y = y;
  finger.movedTooFar |= std::hypot(x - finger.xStart, y - finger.yStart) > tapSlack;

  Touch touch{id, phase, x, y, finger.xStart, finger.yStart, {}};
  std::vector<Object> targets = targetsOf(finger);
  if (phase == Phase::began && !press(id, finger, targets)) return;
  for (auto& target : targets) {
    if (!target.exists()) continue;
    touch.target = target;
    bool last = target.node()->swallows;
    if (deliver("a touch on ", target.node()->touched, touch) || last) break;
  }

  if (touch.ended()) lift(id, phase == Phase::cancelled);
}

void cancelTouches() {
  while (!inputState().fingers.empty()) {
    auto [id, finger] = *inputState().fingers.begin();
    touchEvent(id, Phase::cancelled, finger.x, finger.y);
    inputState().fingers.erase(id);
  }
}

// Makes an object a button. It captures the touch on the press and so gets the release wherever the finger
// is. The release doesn't count if the button has been hidden or covered in the meantime.
static void actAsButton(const Object& object) {
  object.node()->isButton = true;
  object.onTouch([](const Touch& touch) {
    const Node& button = *touch.target.node();
    auto press = button.pressed, release = button.released;
    if (touch.began()) {
      touch.capture();
      if (press) press();
      auto finger = inputState().fingers.find(touch.id);
      if (finger != inputState().fingers.end())
        finger->second.wasReachable = isReachable(touch.target, touch.xStart, touch.yStart);
    } else if (touch.ended() && touch.isCaptured()) {
      bool counts = (button.lift == anywhere || touch.isOnTarget()) &&
                    (!inputState().fingers.at(touch.id).wasReachable ||
                     isReachable(touch.target, touch.xStart, touch.yStart));
      touch.release();
      if (release && counts && touch.phase == Phase::ended) release();
    }
  });
}
const Object& Object::onPress(std::function<void()> act) const {
  if (!exists()) return *this;
  node_->pressed = std::move(act);
  actAsButton(*this);
  return *this;
}
const Object& Object::onRelease(std::function<void()> act, Lift lift) const {
  if (!exists()) return *this;
  node_->released = std::move(act);
  node_->lift = lift;
  actAsButton(*this);
  return *this;
}

Object ignoreAccidentalTaps(const Object& object) {
  if (object.exists()) inputState().protectedObjects.push_back({object});
  return object;
}
Object ignoreAccidentalTapsAtFirst(const Object& object) {
  if (object.exists()) inputState().protectedObjects.push_back({object, true});
  return object;
}
void forgetRecentTaps() { inputState().recentTouches.clear(); }

Listener onKey(std::function<bool(const Key&)> handler) {
  return inputState().keyListeners.add(std::move(handler));
}
Listener onShake(std::function<void()> shaken) { return inputState().shakeListeners.add(std::move(shaken)); }

void wheelEvent(double x, double y, double across, double down) {
  auto found = hitTest(x, y);
  if (found.empty()) return;
  guarded([&] {
    for (Node* up = found.front().node(); up; up = up->parent)
      if (up->content && up->content->wheel(across, down)) return;
  });
}

Object listenerAt(double x, double y) {
  const auto found = hitTest(x, y);
  return found.empty() ? Object() : found.front();
}
bool isButton(const Object& object) { return object.node() && object.node()->isButton; }

void shakeEvent() { inputState().shakeListeners.each(guarded); }

bool keyEvent(const Key& key) {
  Key reported = key;
  if (key.name == "escape" && platform().name != "Win") reported.name = "back";  // the tablet's back key
  return inputState().keyListeners.anyHandles([&](auto& listener) {
    bool isHandled = false;
    guarded([&] {
      ErrorContext here([&] { return "the key " + reported.name; });
      isHandled = listener(reported);
    });
    return isHandled;
  });
}

}  // namespace engine
