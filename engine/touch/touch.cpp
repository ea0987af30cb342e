// The delivery of touches, taps and keys.
#include "engine/touch/touch.h"

#include <algorithm>
#include <cmath>
#include <map>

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
  bool movedTooFar = false;  // for a tap
  bool isIgnored = false;    // its events aren't delivered, as after an accidental press
  // Whether the pressed button could still be touched when its press handler had ended. The handler may hide
  // or cover the button.
  bool wasReachable = false;
  Object holder;  // has captured the touch
  // When the finger goes down, the objects that may handle its tap are stored here, topmost first.
  std::vector<Object> tapChain;
};

struct InputState {
  std::map<int, Finger> fingers;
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
  if (!isDeliberatePress(target, id, finger.x, finger.y) || isPressedAlready(target)) {
    finger.isIgnored = true;
    return false;
  }
  finger.tapChain = targets;
  std::erase_if(finger.tapChain,
                [](const Object& object) { return !object.node()->tapped && !object.node()->swallows; });
  std::erase_if(targets,
                [](const Object& object) { return !object.node()->touched && !object.node()->swallows; });
  if (input.beforePress) guarded([&] { input.beforePress(targets.empty() ? Object() : targets.front()); });
  // `beforePress` may have ended text input. The text field's handler may then have opened an alert, which
  // cancels all touches.
  return input.fingers.contains(id);
}

static void lift(int id, bool isCancelled) {
  auto& input = inputState();
  noteLift(id);
  auto found = input.fingers.find(id);  // a handler may have cancelled all touches
  if (found == input.fingers.end()) return;
  Finger lifted = std::move(found->second);
  input.fingers.erase(found);
  if (!isCancelled && !lifted.movedTooFar) deliverTap(lifted);
}

void touchEvent(int id, Phase phase, double x, double y) {
  auto& input = inputState();
  // If the object that captured all touches was removed, the fingers that are down are ignored until they are
  // lifted.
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
// is. The release doesn't count if the button has been hidden or covered in the meantime, unless its own
// press handler has done that.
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

void shakeEvent() { inputState().shakeListeners.each(guarded); }

bool keyEvent(const Key& key) {
  Key reported = key;
  // The escape key takes the place of a tablet's back key, except on the platform "Win".
  if (key.name == "escape" && platform().name != "Win") reported.name = "back";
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
