// Finds what is under a finger, and delivers touches, taps and keys.
#include "engine/touch/touch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <ranges>
#include <tuple>

#include "engine/base/during.h"
#include "engine/base/events.h"
#include "engine/base/listeners.h"
#include "engine/base/platform.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "engine/touch/meant.h"
#include "engine/touch/under.h"

namespace engine {
namespace {

struct Finger {
  double xStart = 0, yStart = 0, x = 0, y = 0;
  Ms began{0};
  bool strayed = false;   // too far for a tap
  bool silenced = false;  // nobody hears the rest: what held it has gone, or what it met wasn't meant
  bool isOpen = false;    // the button that holds it, when its press was over
  Object holder;
  std::vector<Object> tapChain;  // who would have got the tap when the finger went down, from the top
};

// A place where a finger is busy, or was a moment ago, and what wants to be meant and already stood there.
struct Busy {
  int finger;
  double x, y;
  std::vector<Object> known;
  std::optional<Ms> lifted{};
};

// What wants to be meant.
struct Careful {
  Object object;
  bool givesIn = false;          // to a finger that goes on all the same
  std::optional<Ms> newSince{};  // to the finger that is busy there
};

struct Hands {
  std::map<int, Finger> fingers;
  std::vector<Careful> careful;
  std::vector<Busy> busy;
  Object holdsAll;
  bool manyFingers = false;
  int taps = 0;
  Ms lastTap{-1e9};
  Object lastTapped;
  std::function<void(const Object&)> beforePress;
  Listeners<bool(const Key&)> keyListeners;
  Listeners<void()> shakeListeners;
};
Hands& hands() {
  static Hands both;
  return both;
}

bool inBox(const Node& node, double x, double y) {
  return node.width > 0 && node.height > 0 && x >= 0 && y >= 0 && x < node.width && y < node.height;
}

bool underMask(Node& node, double x, double y) {
  auto [u, v] = node.maskPlace().inverse()(x, y);
  if (u < 0 || v < 0 || u >= node.mask->width || v >= node.mask->height) return true;
  if (!node.maskPixels) node.maskPixels = std::make_shared<Pixels>(node.mask->pixels(node.mask->offered({})));
  auto& pixels = *node.maskPixels;
  if (!pixels.width) return false;
  int column = std::min(pixels.width - 1, int(u / node.mask->width * pixels.width));
  int row = std::min(pixels.height - 1, int(v / node.mask->height * pixels.height));
  return (pixels.rgba[std::size_t(row) * pixels.width + column] & 0xff) < 128;
}

// From the parent's units to the node's own, as node.place() says but without a matrix: this runs for
// thousands of nodes.
bool toOwn(const Node& node, double& x, double& y) {
  if (node.placed) {
    std::tie(x, y) = node.place().inverse()(x, y);
    return node.placed->determinant() != 0;
  }
  double xScale = node[Which::xScale], yScale = node[Which::yScale];
  if (xScale == 0 || yScale == 0) return false;
  x -= node[Which::x];
  y -= node[Which::y];
  if (double degrees = node[Which::rotation]; degrees != 0) {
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

// Whether a point lies beside a thing that stands straight, as nearly all of thousands do: told without a
// division.
bool misses(const Node& node, double x, double y) {
  if (node.isGroup || node.placed || node[Which::rotation] != 0) return false;
  const double width = node.width * node[Which::xScale], height = node.height * node[Which::yScale];
  const double right = x - node[Which::x] + node.anchor.x * width,
               down = y - node[Which::y] + node.anchor.y * height;
  return right * (width - right) < 0 || down * (height - down) < 0;
}

bool hears(const Node& node) { return node.touched || node.tapped || node.swallows; }

// Collects what listens under a point, from the top down. `x` and `y` count in the parent's units.
// True when anything that shows was hit, which is what hits a group.
bool collect(Node& node, double x, double y, double alpha, bool searchAir, std::vector<Object>& found) {
  if (!node.visible || (!searchAir && !node.listening)) return false;
  alpha = node.touchableWhenClear ? 1 : alpha * node[Which::alpha];
  if (!toOwn(node, x, y)) return false;
  bool hit = false;
  if (node.isGroup) {
    if (node.isCut) {
      auto [cutX, cutY] = node.cutPlace().inverse()(x, y);
      if (!inBox(node, cutX, cutY)) return false;
    }
    if (node.mask && underMask(node, x, y)) return false;
    bool air = searchAir || hears(node);
    for (Node* child = node.highest; child; child = child->below)
      if (child->visible && (air || child->listening) && !misses(*child, x, y))
        hit |= collect(*child, x, y, alpha, air, found);
  } else {
    hit = inBox(node, x, y) && alpha > 0;
  }
  if (hit && hears(node)) found.emplace_back(&node);
  return hit;
}

std::vector<Object> under(double x, double y) {
  std::vector<Object> found;
  collect(floaters(), x, y, 1, false, found);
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

// Whether a finger can get at it, there or as near as it stands: it isn't hidden, and nothing covers it.
bool isOpen(const Object& object, double x, double y) {
  std::tie(x, y) = nearestOn(object, x, y);
  for (auto& hearer : under(x, y)) {
    const Node& node = *hearer.node();
    if (hearer == object) return true;
    if (node.swallows || node.isButton) return false;
  }
  return false;
}

bool isNear(const Object& object, double x, double y) {
  auto [xNearest, yNearest] = nearestOn(object, x, y);
  return std::hypot(x - xNearest, y - yNearest) <= 40;
}

// Whether both may be on one button. Who goes further has aimed, if only at another part of a large thing.
bool isSameSpot(const Busy& place, double x, double y) {
  constexpr double widestButton = 250;
  return std::hypot(place.x - x, place.y - y) <= widestButton;
}

// A finger goes down. What stands near it is known from now on, except for what has come up where fingers are
// busy: that is known only when they have rested. Tells whether the finger can mean `target`.
bool canMean(const Object& target, int finger, double x, double y) {
  auto& h = hands();
  std::erase_if(h.careful, [](auto& careful) { return !careful.object.exists(); });
  std::erase_if(h.busy, [&](auto& place) {
    return place.lifted ? now() - *place.lifted >= 1s : place.finger == finger;
  });
  Busy here{finger, x, y, {}};
  for (auto& [object, givesIn, newSince] : h.careful) {
    if (!isNear(object, x, y)) continue;  // a child who misses it now and then still goes on
    if (!isOpen(object, x, y)) {
      newSince.reset();
      continue;
    }
    const auto stranger = std::ranges::find_if(h.busy | std::views::reverse, [&](auto& place) {
      return isSameSpot(place, x, y) && isNear(object, place.x, place.y) &&
             !std::ranges::count(place.known, object);
    });
    if (stranger == h.busy.rend())
      newSince.reset();
    else if (!newSince)
      newSince = stranger->lifted.value_or(now());
    if (!newSince || (givesIn && now() - *newSince >= 2s)) here.known.push_back(object);
  }
  const bool isKnown = std::ranges::count(here.known, target) > 0;
  h.busy.push_back(std::move(here));
  return isKnown || !std::ranges::count(h.careful, target, &Careful::object);
}

std::string describe(const Object& object) {
  std::string what = object.node()->content ? object.node()->content->describe() : "a group";
  return object.name().empty() ? what : object.name() + " (" + what + ")";
}

template <class Event>
bool deliver(const char* kind, const Handler<Event>& handler, const Event& event) {
  if (!handler) return false;
  bool taken = true;  // a handler that fails has had the touch
  guarded([&, running = handler] {
    During here([&] { return kind + describe(event.target); });
    taken = running(event);
  });
  return taken;
}

void deliverTap(const Finger& finger) {
  auto& h = hands();
  Object target = finger.tapChain.empty() ? Object() : finger.tapChain.front();
  h.taps = target == h.lastTapped && now() - h.lastTap <= quickTap ? h.taps + 1 : 1;
  h.lastTap = now();
  h.lastTapped = target;
  if (!target.exists()) return;
  for (auto& object : finger.tapChain) {
    if (!object.exists()) continue;
    bool last = object.node()->swallows;
    if (deliver("a tap on ", object.node()->tapped, Tap{h.taps, finger.x, finger.y, object}) || last) return;
  }
}

}  // namespace

bool Touch::movedBy(double units) const {
  return std::abs(x - xStart) > units || std::abs(y - yStart) > units;
}

void Touch::hold() const {
  auto finger = hands().fingers.find(id);
  if (finger != hands().fingers.end() && target.exists()) finger->second.holder = target;
}

void Touch::release() const {
  auto finger = hands().fingers.find(id);
  if (finger != hands().fingers.end()) finger->second.holder = {};
  if (hands().holdsAll == target) hands().holdsAll = {};
}

bool Touch::held() const {
  auto finger = hands().fingers.find(id);
  return finger != hands().fingers.end() && target.node() && finger->second.holder == target;
}

bool Touch::onIt() const { return held() && (!movedBy(tapSlack) || target.bounds().holds(x, y)); }

bool isHeld(const Object& object) {
  auto& h = hands();
  if (h.fingers.empty()) return false;
  return h.holdsAll == object ||
         std::ranges::any_of(h.fingers, [&](auto& entry) { return entry.second.holder == object; });
}

void holdAllTouches(const Object& object) { hands().holdsAll = object; }
void releaseAllTouches() { hands().holdsAll = {}; }
void allowManyFingers(bool allow) { hands().manyFingers = allow; }
void onBeforePress(std::function<void(const Object&)> act) { hands().beforePress = std::move(act); }

// Who is to hear of a finger now, from the top down.
static std::vector<Object> hearersOf(Finger& finger) {
  const Object& all = hands().holdsAll;
  if (all.exists()) return {all};
  if (finger.holder.exists()) return {finger.holder};
  if (finger.holder.node()) {
    finger.holder = {};
    finger.silenced = true;
  }
  return finger.silenced ? std::vector<Object>() : under(finger.x, finger.y);
}

static bool isPressedAlready(const Object& button) {
  constexpr Ms together = 100ms;
  const auto pressesToo = [&](auto& entry) {
    return entry.second.holder == button && now() - entry.second.began < together;
  };
  return button.node() && button.node()->isButton && std::ranges::any_of(hands().fingers, pressesToo);
}

// A finger has gone down. False when nobody is to hear of it.
static bool press(int id, Finger& finger, std::vector<Object>& targets) {
  auto& h = hands();
  const Object target = targets.empty() ? Object() : targets.front();
  if (!canMean(target, id, finger.x, finger.y) || isPressedAlready(target)) {
    finger.silenced = true;
    return false;
  }
  finger.tapChain = targets;
  std::erase_if(finger.tapChain,
                [](const Object& object) { return !object.node()->tapped && !object.node()->swallows; });
  std::erase_if(targets,
                [](const Object& object) { return !object.node()->touched && !object.node()->swallows; });
  if (h.beforePress) guarded([&] { h.beforePress(targets.empty() ? Object() : targets.front()); });
  return h.fingers.contains(id);  // the end of the typing may have opened an alert
}

static void lift(int id, bool isCancelled) {
  auto& h = hands();
  for (auto& place : h.busy)
    if (place.finger == id && !place.lifted) place.lifted = now();
  auto found = h.fingers.find(id);  // a handler may have dropped all touches
  if (found == h.fingers.end()) return;
  Finger lifted = std::move(found->second);
  h.fingers.erase(found);
  if (!isCancelled && !lifted.strayed) deliverTap(lifted);
}

void touchEvent(int id, Phase phase, double x, double y) {
  auto& h = hands();
  if (h.holdsAll.node() && !h.holdsAll.exists()) {  // it has gone: nobody hears the rest of these touches
    h.holdsAll = {};
    for (auto& [_, finger] : h.fingers) finger.silenced = true;
  }
  if (phase == Phase::began) {
    if (!h.manyFingers && !h.fingers.empty()) return;
    h.fingers[id] = {.xStart = x, .yStart = y, .x = x, .y = y, .began = now(), .holder = {}, .tapChain = {}};
  }
  auto found = h.fingers.find(id);
  if (found == h.fingers.end()) return;
  Finger& finger = found->second;
  finger.x = x;
  finger.y = y;
  finger.strayed |= std::hypot(x - finger.xStart, y - finger.yStart) > tapSlack;

  Touch touch{id, phase, x, y, finger.xStart, finger.yStart, {}};
  std::vector<Object> targets = hearersOf(finger);
  if (phase == Phase::began && !press(id, finger, targets)) return;
  for (auto& target : targets) {
    if (!target.exists()) continue;
    touch.target = target;
    bool last = target.node()->swallows;
    if (deliver("a touch on ", target.node()->touched, touch) || last) break;
  }

  if (touch.ended()) lift(id, phase == Phase::cancelled);
}

void dropTouches() {
  while (!hands().fingers.empty()) {
    auto [id, finger] = *hands().fingers.begin();
    touchEvent(id, Phase::cancelled, finger.x, finger.y);
    hands().fingers.erase(id);
  }
}

// A button: it takes the touch on the press, and hears the release wherever the finger is by then. One that
// something else has hidden or covered meanwhile isn't meant any more.
static void actAsButton(const Object& object) {
  object.node()->isButton = true;
  object.onTouch([](const Touch& touch) {
    const Node& button = *touch.target.node();
    auto press = button.pressed, release = button.released;
    if (touch.began()) {
      touch.hold();
      if (press) press();
      auto finger = hands().fingers.find(touch.id);
      if (finger != hands().fingers.end())
        finger->second.isOpen = isOpen(touch.target, touch.xStart, touch.yStart);
    } else if (touch.ended() && touch.held()) {
      bool counts =
          (button.lift == anywhere || touch.onIt()) &&
          (!hands().fingers.at(touch.id).isOpen || isOpen(touch.target, touch.xStart, touch.yStart));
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

Object mustBeMeant(const Object& object) {
  if (object.exists()) hands().careful.push_back({object});
  return object;
}
Object mustBeMeantAtFirst(const Object& object) {
  if (object.exists()) hands().careful.push_back({object, true});
  return object;
}
void restFingers() { hands().busy.clear(); }

Listener onKey(std::function<bool(const Key&)> handler) {
  return hands().keyListeners.add(std::move(handler));
}
Listener onShake(std::function<void()> shaken) { return hands().shakeListeners.add(std::move(shaken)); }

void wheelEvent(double x, double y, double across, double down) {
  auto found = under(x, y);
  if (found.empty()) return;
  guarded([&] {
    for (Node* up = found.front().node(); up; up = up->parent)
      if (up->content && up->content->wheel(across, down)) return;
  });
}

Object listenerAt(double x, double y) {
  const auto found = under(x, y);
  return found.empty() ? Object() : found.front();
}
bool isButton(const Object& object) { return object.node() && object.node()->isButton; }

void shakeEvent() { hands().shakeListeners.each(guarded); }

bool keyEvent(const Key& key) {
  Key heard = key;
  if (key.name == "escape" && platform().name != "Win") heard.name = "back";  // the tablet's own key
  return hands().keyListeners.newestTakes([&](auto& listener) {
    bool taken = false;
    guarded([&] {
      During here([&] { return "the key " + heard.name; });
      taken = listener(heard);
    });
    return taken;
  });
}

}  // namespace engine
