#include "engine/widgets/scroll.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Ms glideTime = 1200ms;  // until a flung list stands still
constexpr Ms backTime = 300ms;    // from past the end back to it
constexpr Ms flingTime = 100ms;   // the last part of a finger's way, which says how fast it was

using Pair = std::array<double, 2>;  // across and down

struct Scrolling : Content {
  ScrollStyle style;
  Node* node;
  Group frame;  // its origin is the view's top left corner, whatever the anchor
  Group content;
  Object ground;  // takes the fingers that no item takes
  Object cover;   // lies above the items while the list glides: a press there only stops it
  std::array<Object, 2> bars;
  std::array<Move, 2> moves;
  Listener watch;  // runs while it moves by itself
  std::function<void()> moved;

  std::optional<int> finger;  // that scrolls
  Pair fingerFrom{}, from{};
  struct Step {
    Ms time;
    Pair finger;
  };
  std::deque<Step> steps;

  explicit Scrolling(ScrollStyle how, Node* node) : style(how), node(node) {}
  void paint(Painter&, const Node&, const Matrix&, double) override {}
  std::string describe() const override { return "a scroll view"; }

  // ---- Places ----
  bool scrolls(int way) const {
    return style.scrolls == Scrolls::both || style.scrolls == (way ? Scrolls::down : Scrolls::across);
  }
  Pair view() const { return {node->width, node->height}; }
  Pair at() const { return {-content.x(), -content.y()}; }
  Pair length() const {
    Box box = content.bounds();
    auto [right, bottom] = content.fromCanvas(box.right, box.bottom);
    return {std::max(0.0, right) + (scrolls(0) ? style.room : 0),
            std::max(0.0, bottom) + (scrolls(1) ? style.room : 0)};
  }
  double last(int way) const { return std::max(0.0, length()[way] - view()[way]); }

  void place(Pair at) {
    content.at(-at[0], -at[1]);
    hasMoved();
  }
  void resized(Node& node) override {
    frame.at(-node.anchor.x * node.width, -node.anchor.y * node.height);
    for (auto* box : {&ground, &cover}) box->size(node.width, node.height);
  }

  void hasMoved() {
    for (int way : {0, 1}) {
      if (!bars[way]) continue;
      double view = this->view()[way], length = this->length()[way];
      bool useful = scrolls(way) && length > view;
      bars[way].visible(useful);
      if (!useful) continue;
      double part = view * view / length,
             ahead = std::clamp(at()[way] / (length - view), 0.0, 1.0) * (view - part);
      Pair size{6, 6}, place{this->view()[0] - 9, this->view()[1] - 9};
      size[way] = part;
      place[way] = ahead;
      stopMoves(bars[way]);
      bars[way].size(size[0], size[1]).at(place[0], place[1]).alpha(1);
      move(bars[way], {.alpha = 0}, 400ms, {.delay = 800ms});
    }
    if (auto act = moved) act();  // it may remove the list
  }

  // ---- Moving by itself ----
  void stop() {
    for (auto& move : moves) move.cancel();
    watch.remove();
    cover.hide();
  }
  void run(int way, double to, Ms time, Easing easing, std::function<void()> then = {}) {
    moves[way] =
        move(content, way ? To{.y = -to} : To{.x = -to}, time, {.easing = easing, .then = std::move(then)});
    if (watch) return;
    watch = everyFrame([this, last = at()]() mutable {
      Object alive(node);
      const Pair before = std::exchange(last, at());
      // So slow, it looks at rest: a press is meant for the item under it.
      if (std::hypot(last[0] - before[0], last[1] - before[1]) < 1) cover.hide();
      bool ended = !moves[0].running() && !moves[1].running();
      if (ended) stop();
      hasMoved();
    });
  }

  bool wheel(double across, double down) override {
    Pair by{across, down}, to = at();
    for (int way : {0, 1})
      if (scrolls(way)) to[way] = std::clamp(to[way] + by[way], 0.0, last(way));
    if (finger || to == at()) return false;
    stop();
    place(to);
    return true;
  }

  // ---- The finger ----
  Pair own(const Touch& touch) const {
    auto [x, y] = Object(node).fromCanvas(touch.x, touch.y);
    return {x, y};
  }
  void grab(const Touch& touch) {
    stop();
    Touch ours = touch;
    ours.target = ground;
    ours.hold();
    finger = touch.id;
    fingerFrom = own(touch);
    from = at();
    steps = {{now(), fingerFrom}};
  }
  bool touched(const Touch& touch) {
    Object alive(node);
    if (touch.began()) {
      if (!finger || !isHeld(ground)) grab(touch);  // the last one may have been handed on
      return true;
    }
    if (touch.id != finger) return true;
    if (touch.moved())
      follow(touch);
    else
      letGo();
    return true;
  }
  void follow(const Touch& touch) {
    Pair finger = own(touch), to = at();
    steps.push_back({now(), finger});
    while (now() - steps.front().time > flingTime) steps.pop_front();
    for (int way : {0, 1}) {
      if (!scrolls(way)) continue;
      // Past the ends the list follows more slowly, unless it stood there already.
      double wanted = from[way] + fingerFrom[way] - finger[way];
      double within = std::clamp(wanted, std::min(0.0, from[way]), std::max(last(way), from[way]));
      to[way] = within + (wanted - within) / 3;
    }
    place(to);
  }
  void letGo() {
    finger.reset();
    Pair at = this->at();
    Ms time = steps.back().time - steps.front().time;
    bool rested = now() - steps.back().time > flingTime || time.count() <= 0;
    for (int way : {0, 1}) {
      if (!scrolls(way)) continue;
      double end = std::clamp(at[way], 0.0, last(way));
      if (end != at[way]) {
        run(way, end, backTime, cubicOut);
      } else if (!rested) {
        // A cubic way of this length and time begins as fast as the finger was.
        double speed = (steps.front().finger[way] - steps.back().finger[way]) / time.count();
        double to = std::clamp(at[way] + speed * glideTime.count() / 3, 0.0, last(way));
        if (std::abs(to - at[way]) < 1) continue;
        run(way, to, Ms(3 * (to - at[way]) / speed), cubicOut);
        cover.show();
      }
    }
  }
};

Scrolling* scrolling(const Object& object) {
  return object.node() ? dynamic_cast<Scrolling*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Scroll scrollView(ScrollStyle style) {
  Group view = group();
  Node* node = view.node();
  auto state = std::make_unique<Scrolling>(style, node);
  auto* self = state.get();
  self->frame = group().into(view);
  self->ground = rectangle(style.width, style.height)
                     .anchor(topLeft)
                     .fill(style.ground.value_or(clear))
                     .into(self->frame);
  self->content = group().into(self->frame);
  self->cover = rectangle(style.width, style.height).anchor(topLeft).fill(clear).hide().into(self->frame);
  for (auto* box : {&self->ground, &self->cover})
    box->swallowTouches().onTouch([self](const Touch& touch) { return self->touched(touch); });
  if (style.bar)
    for (auto& bar : self->bars)
      bar = roundedRectangle(6, 6, 3).anchor(topLeft).fill(grey(0.3, 0.6)).alpha(0).into(self->frame);
  node->content = std::move(state);
  node->atRemoval.push_back([self] {
    self->stop();
    self->moved = nullptr;
  });
  view.cut(style.width, style.height);
  return view;
}

Group Scroll::content() const {
  auto* self = scrolling(*this);
  return self ? self->content : Group();
}
double Scroll::across() const {
  auto* self = scrolling(*this);
  return self ? self->at()[0] : 0;
}
double Scroll::down() const {
  auto* self = scrolling(*this);
  return self ? self->at()[1] : 0;
}
double Scroll::contentWidth() const {
  auto* self = scrolling(*this);
  return self ? self->length()[0] : 0;
}
double Scroll::contentHeight() const {
  auto* self = scrolling(*this);
  return self ? self->length()[1] : 0;
}

void Scroll::scrollTo(double across, double down, Ms time, std::function<void()> then) const {
  auto* self = scrolling(*this);
  if (!self || !exists()) return;
  self->stop();
  if (time.count() <= 0) {
    self->place({across, down});
    if (then) after(0ms, std::move(then));
    return;
  }
  self->run(0, across, time, quadInOut);
  self->run(1, down, time, quadInOut, std::move(then));
}

void Scroll::takeOver(const Touch& touch) const {
  if (auto* self = scrolling(*this); self && exists()) self->grab(touch);
}

void Scroll::onRelease(Object item, std::function<void()> act) const {
  if (!item.exists()) return;
  item.node()->isButton = true;
  item.onTouch([view = *this, act = std::move(act)](const Touch& touch) {
    auto* self = scrolling(view);
    double across = std::abs(touch.x - touch.xStart), down = std::abs(touch.y - touch.yStart);
    if (touch.began())
      touch.hold();
    else if (touch.phase == Phase::ended && touch.onIt())
      act();
    else if (touch.moved() && self && view.exists() &&
             ((self->scrolls(0) && across > tapSlack) || (self->scrolls(1) && down > tapSlack)))
      self->grab(touch);
  });
}

const Scroll& Scroll::onScroll(std::function<void()> moved) const {
  if (auto* self = scrolling(*this); self && exists()) self->moved = std::move(moved);
  return *this;
}

}  // namespace engine
