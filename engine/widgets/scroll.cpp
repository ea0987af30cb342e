#include "engine/widgets/scroll.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "engine/touch/hit_test.h"

namespace engine {
namespace {

constexpr Ms glideTime = 1200ms;  // the longest time until a flung list stops
constexpr Ms backTime = 300ms;    // until a list that was dragged beyond its end is back at the end
// A list that is flung starts at the speed that the finger had in this last part of the drag.
constexpr Ms flingTime = 100ms;

using Pair = std::array<double, 2>;  // x and y

struct ScrollState : Content {
  ScrollStyle style;
  Node* node;
  Group frame;  // its origin is the view's top left corner, whatever the anchor
  Group content;
  Object background;  // gets the touches that no item takes
  Object cover;       // above the items while the list glides, so that a press only stops it
  std::array<Object, 2> bars;
  std::array<Move, 2> moves;
  Listener frameListener;  // set while the list moves by itself
  std::function<void()> moved;

  std::optional<int> finger;  // the one that scrolls
  Pair fingerFrom{}, from{};  // the positions of the finger and the view at the start of the drag
  struct Sample {
    Ms time;
    Pair finger;
  };
  std::deque<Sample> samples;

  explicit ScrollState(ScrollStyle how, Node* node) : style(how), node(node) {}
  void paint(Painter&, const Node&, const Matrix&, double) override {}
  std::string describe() const override { return "a scroll view"; }

  // ---- Positions ----
  bool scrolls(int axis) const {
    return style.scrolls == Scrolls::both || style.scrolls == (axis ? Scrolls::down : Scrolls::across);
  }
  Pair viewSize() const { return {node->width, node->height}; }
  Pair position() const { return {-content.x(), -content.y()}; }
  Pair contentSize() const {
    Box box = content.bounds();
    auto [right, bottom] = content.fromCanvas(box.right, box.bottom);
    return {std::max(0.0, right) + (scrolls(0) ? style.room : 0),
            std::max(0.0, bottom) + (scrolls(1) ? style.room : 0)};
  }
  double maxPosition(int axis) const { return std::max(0.0, contentSize()[axis] - viewSize()[axis]); }

  void setPosition(Pair position) {
    content.at(-position[0], -position[1]);
    handleMove();
  }
  void resized(Node& node) override {
    frame.at(-node.anchor.x * node.width, -node.anchor.y * node.height);
    for (auto* box : {&background, &cover}) box->size(node.width, node.height);
  }

  void handleMove() {
    updateBars();
    if (auto act = moved) act();  // may remove the list
  }

  // Shows the scroll bars for a moment, at the present position.
  void updateBars() {
    for (int axis : {0, 1}) {
      if (!bars[axis]) continue;
      const double visible = viewSize()[axis], whole = contentSize()[axis];
      const bool isNeeded = scrolls(axis) && whole > visible;
      bars[axis].visible(isNeeded);
      if (!isNeeded) continue;
      const double length = visible * visible / whole, progress = position()[axis] / (whole - visible);
      Pair size{6, 6}, corner{viewSize()[0] - 9, viewSize()[1] - 9};
      size[axis] = length;
      corner[axis] = std::clamp(progress, 0.0, 1.0) * (visible - length);
      stopMoves(bars[axis]);
      bars[axis].size(size[0], size[1]).at(corner[0], corner[1]).alpha(1);
      move(bars[axis], {.alpha = 0}, 400ms, {.delay = 800ms});
    }
  }

  // ---- Moving by itself ----
  void stop() {
    for (auto& move : moves) move.cancel();
    frameListener.remove();
    cover.hide();
  }
  void glide(int axis, double to, Ms time, Easing easing, std::function<void()> then = {}) {
    moves[axis] =
        move(content, axis ? To{.y = -to} : To{.x = -to}, time, {.easing = easing, .then = std::move(then)});
    if (frameListener) return;
    frameListener = everyFrame([this, last = position()]() mutable {
      Object alive(node);
      const Pair before = std::exchange(last, position());
      // When the list is so slow that it looks at rest, a press is meant for the item under the finger.
      if (std::hypot(last[0] - before[0], last[1] - before[1]) < 1) cover.hide();
      bool ended = !moves[0].running() && !moves[1].running();
      if (ended) stop();
      handleMove();
    });
  }

  bool wheel(double across, double down) override {
    Pair by{across, down}, to = position();
    for (int axis : {0, 1})
      if (scrolls(axis)) to[axis] = std::clamp(to[axis] + by[axis], 0.0, maxPosition(axis));
    if (finger || to == position()) return false;
    stop();
    setPosition(to);
    return true;
  }

  // ---- The finger ----
  Pair toView(const Touch& touch) const {
    auto [x, y] = Object(node).fromCanvas(touch.x, touch.y);
    return {x, y};
  }
  void startDrag(const Touch& touch) {
    stop();
    Touch ours = touch;
    ours.target = background;
    ours.capture();
    finger = touch.id;
    fingerFrom = toView(touch);
    from = position();
    samples = {{now(), fingerFrom}};
  }
  bool touched(const Touch& touch) {
    Object alive(node);
    if (touch.began()) {
      // If another object has captured the last touch, this list wasn't told that the touch has ended, and
      // `finger` is still set.
      if (!finger || !hasCapturedTouch(background)) startDrag(touch);
      return true;
    }
    if (touch.id != finger) return true;
    if (touch.moved())
      drag(touch);
    else
      endDrag();
    return true;
  }
  void drag(const Touch& touch) {
    Pair finger = toView(touch), to = position();
    samples.push_back({now(), finger});
    while (now() - samples.front().time > flingTime) samples.pop_front();
    for (int axis : {0, 1}) {
      if (!scrolls(axis)) continue;
      // Beyond an end, the list moves only a third as far as the finger. If the drag began beyond an end,
      // this only applies when the list is dragged further out.
      double wanted = from[axis] + fingerFrom[axis] - finger[axis];
      double within = std::clamp(wanted, std::min(0.0, from[axis]), std::max(maxPosition(axis), from[axis]));
      to[axis] = within + (wanted - within) / 3;
    }
    setPosition(to);
  }
  void endDrag() {
    finger.reset();
    const Pair current = position();
    Ms time = samples.back().time - samples.front().time;
    bool rested = now() - samples.back().time > flingTime || time.count() <= 0;
    for (int axis : {0, 1}) {
      if (!scrolls(axis)) continue;
      double end = std::clamp(current[axis], 0.0, maxPosition(axis));
      if (end != current[axis]) {
        glide(axis, end, backTime, cubicOut);
      } else if (!rested) {
        // The cubic easing starts at three times its average speed. With a third of the finger's speed as the
        // average, the list starts at the finger's speed.
        double speed = (samples.front().finger[axis] - samples.back().finger[axis]) / time.count();
        double to = std::clamp(current[axis] + speed * glideTime.count() / 3, 0.0, maxPosition(axis));
        if (std::abs(to - current[axis]) < 1) continue;
        glide(axis, to, Ms(3 * (to - current[axis]) / speed), cubicOut);
        cover.show();
      }
    }
  }
};

ScrollState* scrollStateOf(const Object& object) {
  return object.node() ? dynamic_cast<ScrollState*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Scroll scrollView(ScrollStyle style) {
  Group view = group();
  Node* node = view.node();
  auto newState = std::make_unique<ScrollState>(style, node);
  auto* state = newState.get();
  state->frame = group().into(view);
  state->background = rectangle(style.width, style.height)
                          .anchor(topLeft)
                          .fill(style.background.value_or(clear))
                          .into(state->frame);
  state->content = group().into(state->frame);
  state->cover = rectangle(style.width, style.height).anchor(topLeft).fill(clear).hide().into(state->frame);
  for (auto* box : {&state->background, &state->cover})
    box->swallowTouches().onTouch([state](const Touch& touch) { return state->touched(touch); });
  if (style.bar)
    for (auto& bar : state->bars)
      bar = roundedRectangle(6, 6, 3).anchor(topLeft).fill(grey(0.3, 0.6)).alpha(0).into(state->frame);
  node->content = std::move(newState);
  node->atRemoval.push_back([state] {
    state->stop();
    state->moved = nullptr;
  });
  view.clip(style.width, style.height);
  return view;
}

Group Scroll::content() const {
  auto* state = scrollStateOf(*this);
  return state ? state->content : Group();
}
double Scroll::across() const {
  auto* state = scrollStateOf(*this);
  return state ? state->position()[0] : 0;
}
double Scroll::down() const {
  auto* state = scrollStateOf(*this);
  return state ? state->position()[1] : 0;
}
double Scroll::contentWidth() const {
  auto* state = scrollStateOf(*this);
  return state ? state->contentSize()[0] : 0;
}
double Scroll::contentHeight() const {
  auto* state = scrollStateOf(*this);
  return state ? state->contentSize()[1] : 0;
}

void Scroll::scrollTo(double across, double down, Ms time, std::function<void()> then) const {
  auto* state = scrollStateOf(*this);
  if (!state || !exists()) return;
  state->stop();
  if (time.count() <= 0) {
    state->setPosition({across, down});
    if (then) after(0ms, std::move(then));
    return;
  }
  state->glide(0, across, time, quadInOut);
  state->glide(1, down, time, quadInOut, std::move(then));
}

void Scroll::takeOver(const Touch& touch) const {
  if (auto* state = scrollStateOf(*this); state && exists()) state->startDrag(touch);
}

void Scroll::onRelease(Object item, std::function<void()> act) const {
  if (!item.exists()) return;
  item.node()->isButton = true;
  item.onTouch([view = *this, act = std::move(act)](const Touch& touch) {
    auto* state = scrollStateOf(view);
    double across = std::abs(touch.x - touch.xStart), down = std::abs(touch.y - touch.yStart);
    if (touch.began())
      touch.capture();
    else if (touch.phase == Phase::ended && touch.isOnTarget() &&
             isReachable(touch.target, touch.xStart, touch.yStart))  // not hidden or covered meanwhile
      act();
    else if (touch.moved() && state && view.exists() &&
             ((state->scrolls(0) && across > tapSlack) || (state->scrolls(1) && down > tapSlack)))
      state->startDrag(touch);
  });
}

const Scroll& Scroll::onScroll(std::function<void()> moved) const {
  if (auto* state = scrollStateOf(*this); state && exists()) state->moved = std::move(moved);
  return *this;
}

}  // namespace engine
