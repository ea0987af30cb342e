// The nodes of the scene graph, which `Object` handles refer to. Only the engine and the tests use nodes
// directly. The app uses `Object`.
#pragma once

#include <array>
#include <atomic>
#include <memory>

#include "engine/stage/move.h"
#include "engine/stage/object.h"
#include "engine/stage/painter.h"

namespace engine {

// The content of a node: a picture, a shape, a text, a field, a sprite. It draws the node and handles its
// properties. A group needs no content, since it only draws its children. Widgets such as a check box are
// groups, too, but they have a content that stores their state.
class Content {
 public:
  virtual ~Content() = default;
  virtual bool loaded() const { return true; }
  // `transform` maps the node's own units (0,0 to width,height) to the canvas; `alpha` includes that of all
  // parents.
  virtual void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) = 0;
  virtual void resized(Node&) {}  // the node's width, height or anchor was set
  virtual bool wheel(double /*across*/, double /*down*/) { return false; }  // true if it has scrolled
  virtual void fill(const Fill&) {}
  virtual void stroke(Colour, double /*width*/) {}
  virtual void tint(Colour) {}
  virtual void filter(Filter, double /*strength*/) {}
  virtual std::string describe() const { return {}; }  // the picture's path or the text, for logs and tests
};

enum class Property { x, y, xScale, yScale, rotation, alpha, maskXScale, maskYScale };
inline constexpr int propertyCount = 8;

struct CachedGroup;  // the cached picture of a group, see `Group::cacheAsPicture`

class Node {
 public:
  // The fields that every touch and every frame reads come first.
  int referenceCount = 0;  // the handles, plus one while it has a parent
  int listenerCount = 0;   // touch and tap listeners, and nodes that swallow touches, in this subtree
  bool removed = false, visible = true, isGroup = false;
  bool touchableWhenClear = false, swallows = false, keepsTyping = false;
  bool isClipped = false;
  bool aboveAll = false;  // stays on top of its siblings, as alerts do
  bool isButton = false;  // two fingers that press it at the same time count once
  // Siblings and children in z-order.
  Node *parent = nullptr, *below = nullptr, *above = nullptr, *lowest = nullptr, *highest = nullptr;
  Blend blend = Blend::normal;
  Anchor anchor;
  std::array<double, propertyCount> values{0, 0, 1, 1, 0, 1, 1, 1};  // indexed by `Property`
  double width = 0, height = 0;
  // If set, replaces the position, scale and rotation. The pictures of an animated character use it, because
  // they move with the character's bones.
  std::unique_ptr<Matrix> transformOverride;
  double maskX = 0, maskY = 0;
  std::shared_ptr<Source> mask;
  std::shared_ptr<Pixels> maskPixels;  // for hit tests; loaded at the first touch
  std::shared_ptr<CachedGroup> cachedGroup;

  std::unique_ptr<Content> content;
  std::string name;
  Handler<Touch> touched;
  Handler<Tap> tapped;
  std::function<void()> pressed, released;  // of a button
  Lift lift = onTarget;
  std::vector<std::function<void()>> atRemoval;  // called before the node is removed, to clean up
  void (*onChange)() = nullptr;  // called by `changed`; set by the physics when the node gets a body
  std::array<Move::State*, propertyCount> movers{};  // the transition that owns each value

  double operator[](Property value) const { return values[static_cast<int>(value)]; }
  void set(Property value, double number);  // also ends the value's transition

  // Transforms from the node's own units (0,0 to width,height; for a group: its children's coordinates) to
  // the parent's.
  Matrix transform() const;
  Matrix toCanvas() const;
  Matrix maskTransform() const;         // from the mask picture's units to the group's
  Matrix anchorOffset() const;          // from the top left corner's coordinates to the anchor's
  void addToListenerCount(int change);  // adds to `listenerCount` of this node and all its ancestors
  void into(Node& parent);              // on top of its other children
  void remove();                        // permanently, with its children
  void changed() const;                 // requests a repaint, unless a parent is hidden
};

// Creates a node on top of the stage; without content it is a group. All objects are created here.
Object createNode(std::unique_ptr<Content> content, double width, double height);

Node& stage();         // the root node of the screens
Node& floatingRoot();  // the root node of floating objects, above all screens

bool takeChanged();  // whether something visible has changed since the last call
void paintStage(Painter& painter);
// Paints a node and its children.
void paintNode(Painter& painter, const Node& node, const Matrix& parent, double alpha);

// Reads the whole file, but doesn't decode it yet. The file may be deleted right afterwards. Returns null if
// it isn't a valid picture.
std::shared_ptr<Source> pictureSource(const Path& file);

// The window's resolution. `preloadPicture` decodes pictures for it.
inline std::atomic<double> pixelsPerUnit = 1;

// Applies a filter to a source. The filtered pixels are computed when it is painted.
std::shared_ptr<Source> filtered(std::shared_ptr<Source> source, Filter filter, double strength);

// A picture that doesn't come from a file.
Object picture(std::shared_ptr<Source> source, std::string name);

}  // namespace engine
