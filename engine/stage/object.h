// What stands on the stage. The canvas is 1024 wide and 684 high, origin top left, y down, stretched to the
// window.
//
//   auto logo = picture("Reader/assets/logo.png").at(512, 302).scale(4);
//   move(logo, {.x = 120, .y = 594, .xScale = 0.5, .yScale = 0.5}, 600ms);
#pragma once

#include <memory>

#include "engine/base/base.h"
#include "engine/files/files.h"
#include "engine/stage/look.h"

namespace engine {

inline constexpr double canvasWidth = 1024, canvasHeight = 684;
inline constexpr double centreX = canvasWidth / 2, centreY = canvasHeight / 2;

class Node;
class Group;
struct Touch;
struct Tap;

// Where a finger that went down on a button may leave it for the button to act.
enum class Lift { onIt, anywhere };
using enum Lift;

// A handler that gives nothing back has taken the touch; one that returns false lets the next below have it.
template <class Event>
class Handler {
 public:
  Handler() = default;
  template <class F>
  requires std::is_invocable_v<F, const Event&> || std::is_invocable_v<F> Handler(F f) {
    call_ = std::make_shared<Call>([f = std::move(f)](const Event& event) mutable -> bool {
      auto run = [&]() -> decltype(auto) {
        if constexpr (std::is_invocable_v<F, const Event&>)
          return f(event);
        else
          return f();
      };
      if constexpr (std::is_void_v<decltype(run())>) {
        run();
        return true;
      } else {
        return run();
      }
    });
  }
  explicit operator bool() const { return call_ != nullptr; }
  bool operator()(const Event& event) const { return (*call_)(event); }

 private:
  using Call = std::function<bool(const Event&)>;
  std::shared_ptr<Call> call_;  // shared, so that a running handler outlives its object
};

// A handle on something on the stage, cheap to copy and always safe: after removal, writing does nothing and
// reading gives the last values; an empty handle reads as zeros. Two handles are equal when they mean the
// same object.
class Object {
 public:
  Object() = default;
  explicit Object(Node* node);
  Object(const Object&);
  Object(Object&& other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
  Object& operator=(Object other) noexcept {
    std::swap(node_, other.node_);
    return *this;
  }
  ~Object();

  explicit operator bool() const { return exists(); }
  bool exists() const;  // made, and not yet removed
  bool loaded() const;  // false: its picture could not be read, and it draws nothing
  bool operator==(const Object& other) const { return node_ == other.node_; }
  void remove() const;  // with all that is in it, its listeners and transitions; twice is safe

  // Place. Setting one of these ends the transition of that value.
  double x() const;
  double y() const;
  double xScale() const;
  double yScale() const;
  double rotation() const;  // degrees, clockwise
  double alpha() const;
  const Object& x(double value) const;
  const Object& y(double value) const;
  const Object& xScale(double value) const;  // negative mirrors
  const Object& yScale(double value) const;
  const Object& rotation(double value) const;
  const Object& alpha(double value) const;
  const Object& at(double x, double y) const { return this->x(x).y(y); }
  const Object& scale(double both) const { return xScale(both).yScale(both); }
  const Object& scale(double x, double y) const { return xScale(x).yScale(y); }

  // The own size, before scaling. A group has none, unless it is cut.
  double width() const;
  double height() const;
  const Object& size(double width, double height) const;

  // The point that `at` places and about which it is scaled and turned, as fractions of the size.
  const Object& anchor(Anchor anchor) const;
  Anchor anchor() const;

  Box bounds() const;  // as drawn, on the canvas; of a group, what shows in it

  bool visible() const;
  const Object& visible(bool value) const;
  const Object& show() const { return visible(true); }
  const Object& hide() const { return visible(false); }

  const Object& name(std::string value) const;
  const std::string& name() const;

  // Order and belonging. New objects stand on top.
  const Object& toFront() const;
  const Object& toBack() const;
  const Object& into(const Group& group) const;  // keeps its numbers, which now count in the group
  const Object& floating() const;  // above every screen, also above later ones: toasts, dialogs, overlays
  Group parent() const;            // empty for what stands on the stage itself
  std::pair<double, double> toCanvas(double x, double y) const;    // from the own coordinates
  std::pair<double, double> fromCanvas(double x, double y) const;  // the way back

  // Look. Each acts on the kinds that have it.
  const Object& fill(const Fill& fill) const;               // shapes
  const Object& stroke(Colour colour, double width) const;  // shapes
  const Object& tint(Colour colour) const;                  // pictures: multiplies
  const Object& blend(Blend blend) const;
  const Object& filter(Filter filter, double strength = 1) const;  // pictures; several add up, none ends them
  const Object& picture(const Path& file) const;  // another one in the same place, at its own size

  // Touch (see touch.h).
  const Object& onTouch(Handler<Touch> handler) const;
  const Object& onTap(Handler<Tap> handler) const;
  const Object& onPress(std::function<void()> act) const;  // a finger goes down on it
  // It goes up again. A finger that came from elsewhere does nothing; one that has slid off changed its mind,
  // unless the button acts `anywhere`.
  const Object& onRelease(std::function<void()> act, Lift lift = onIt) const;
  const Object& swallowTouches() const;      // a layer that lets nothing through to what is below
  const Object& touchableWhenClear() const;  // also at alpha 0
  const Object& keepsTyping() const;         // a press on it doesn't end the editing of a text field

  Node* node() const { return node_; }  // for the engine

 private:
  Node* node_ = nullptr;
};

class Group : public Object {
 public:
  Group() = default;
  Group(const Object& object);  // empty when the object is no group

  std::vector<Object> children() const;  // from the bottom up
  // To a rectangle that stands about the origin as the anchor says.
  const Group& cut(double width, double height) const;

  // A grey picture, in the group's coordinates: white shows, black neither shows nor takes touches; beyond
  // its edge all is covered. It moves and zooms along, and `move` can change its scale.
  const Group& mask(const Path& picture, double x = 0, double y = 0, double xScale = 1,
                    double yScale = 1) const;
  const Group& maskAt(double x, double y) const;
  const Group& maskScale(double xScale, double yScale) const;
  const Group& unmask() const;

  // Painted once, and from then on as one picture for as long as nothing in it changes. It looks the same:
  // for hundreds of things that stand still around one that moves. All in it has to blend normally.
  const Group& asOnePicture(bool value) const;
};

Group group();

// A picture in its natural size (one unit a pixel) or a given one. PNG or JPEG by content. Beside name.png
// there may be name@2x.png, painted where it is sharper.
Object picture(const Path& file);
Object picture(const Path& file, double width, double height);

// Makes a picture ready beside, or its sharper twin, so that it shows without a moment's wait. Hold what this
// gives until then.
using Prepared = std::shared_ptr<void>;
Prepared preparePicture(const Path& file, bool sharper = false);

Object rectangle(double width, double height);
Object roundedRectangle(double width, double height, double radius);
Object circle(double radius);
Object line(double x1, double y1, double x2, double y2, double width = 1);  // stands at its first point

}  // namespace engine
