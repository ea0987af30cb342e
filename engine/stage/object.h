// Objects on the stage. The canvas is 1024 x 684 units with the origin at the top left and y pointing down.
// It is stretched to the window.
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

// Where the finger has to be lifted for the release of a button to count.
enum class Lift { onTarget, anywhere };
using enum Lift;

// An event handler. It takes the event unless it returns false: then the next object below gets it.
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

// A handle to an object on the stage, cheap to copy and always safe to use. After the object's removal,
// setters do nothing and getters return the last values; an empty handle returns zeros. Handles to the same
// object are equal.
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
  bool exists() const;  // created and not yet removed
  bool loaded() const;  // false: its picture couldn't be read, so it draws nothing
  bool operator==(const Object& other) const { return node_ == other.node_; }
  void remove() const;  // with its children, listeners and transitions; idempotent

  // Position, scale, rotation and opacity. Setting a value ends its transition.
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

  // The size before scaling. A group has none, unless it is clipped by `Group::clip`.
  double width() const;
  double height() const;
  const Object& size(double width, double height) const;

  // The reference point for position, scale and rotation, as fractions of the size.
  const Object& anchor(Anchor anchor) const;
  Anchor anchor() const;

  Box bounds() const;  // on the canvas; for a group, of what is visible in it

  bool visible() const;
  const Object& visible(bool value) const;
  const Object& show() const { return visible(true); }
  const Object& hide() const { return visible(false); }

  const Object& name(std::string value) const;
  const std::string& name() const;

  // Z-order and parent. New objects are created on top.
  const Object& toFront() const;
  const Object& toBack() const;
  const Object& into(const Group& group) const;  // keeps x, y etc., which are now relative to the group
  const Object& floating() const;  // above all screens, also later ones: for toasts, dialogs, overlays
  Group parent() const;            // empty for objects at the top level
  std::pair<double, double> toCanvas(double x, double y) const;    // from the object's own coordinates
  std::pair<double, double> fromCanvas(double x, double y) const;  // the inverse

  // Appearance. Objects ignore the calls that don't apply to their kind.
  const Object& fill(const Fill& fill) const;               // shapes and texts
  const Object& stroke(Colour colour, double width) const;  // shapes
  const Object& tint(Colour colour) const;  // pictures: multiplies the colours; texts: sets the colour
  const Object& blend(Blend blend) const;
  const Object& filter(Filter filter, double strength = 1) const;  // pictures; filters add up until `none`
  const Object& picture(const Path& file) const;  // replaces the picture and takes on its size

  // Touch (see touch.h).
  const Object& onTouch(Handler<Touch> handler) const;
  const Object& onTap(Handler<Tap> handler) const;
  const Object& onPress(std::function<void()> act) const;  // when a finger goes down on it
  // Calls `act` when the finger that pressed the object is lifted: with `onTarget` only if it is still on the
  // object, with `anywhere` also after it has slid off.
  const Object& onRelease(std::function<void()> act, Lift lift = onTarget) const;
  const Object& swallowTouches() const;      // objects below it get no touches
  const Object& touchableWhenClear() const;  // even at alpha 0
  const Object& keepsTyping() const;         // a press on it leaves the focus in the text field

  Node* node() const { return node_; }  // only for the engine's own code

 private:
  Node* node_ = nullptr;
};

class Group : public Object {
 public:
  Group() = default;
  Group(const Object& object);  // empty if the object isn't a group

  std::vector<Object> children() const;  // in z-order, the lowest first
  // Clips the group to a rectangle of this size. The group's anchor decides which point of the rectangle is
  // at the group's origin, for example its centre.
  const Group& clip(double width, double height) const;

  // Masks the group with a greyscale picture, which is centred at (x, y) in the group's coordinates. White
  // areas are visible. Black areas and everything outside of the picture are hidden and take no touches. The
  // mask moves and scales with the group, and `move` can animate its scale.
  const Group& mask(const Path& picture, double x = 0, double y = 0, double xScale = 1,
                    double yScale = 1) const;
  const Group& maskAt(double x, double y) const;
  const Group& maskScale(double xScale, double yScale) const;
  const Group& unmask() const;

  // Caches the painted group as one picture until the group changes. This saves time if it has hundreds of
  // objects, and only objects outside of it move. Everything in the group has to use Blend::normal.
  const Group& cacheAsPicture(bool value) const;
};

Group group();

// A picture in its natural size (one unit per pixel) or a given one. The content decides whether it is a PNG
// or a JPEG. If there is a name@2x.png next to name.png, it is painted where a higher resolution is needed.
Object picture(const Path& file);
Object picture(const Path& file, double width, double height);

// Decodes a picture in the background, so that it can be shown without delay. Keep the returned value until
// the picture is shown.
using PreloadedPicture = std::shared_ptr<void>;
PreloadedPicture preloadPicture(const Path& file, bool isEnlarged = false);

Object rectangle(double width, double height);
Object roundedRectangle(double width, double height, double radius);
Object circle(double radius);
Object line(double x1, double y1, double x2, double y2, double width = 1);  // positioned at its first point

}  // namespace engine
