// What an Object points to: one thing on the stage. For the engine's own folders; the app uses Object.
#pragma once

#include <array>
#include <memory>

#include "engine/stage/move.h"
#include "engine/stage/object.h"
#include "engine/stage/painter.h"

namespace engine {

// What a node draws and can do besides standing there: a picture, a shape, a text, a field, a sprite. A group
// draws what is in it; a widget keeps its state here.
class Content {
 public:
  virtual ~Content() = default;
  virtual bool loaded() const { return true; }
  // `place` takes the node's own units (0,0 to width,height) to the canvas; alpha is that of all its parents
  // too.
  virtual void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) = 0;
  virtual void resized(Node&) {}  // the node's width, height or anchor was set
  virtual bool wheel(double /*across*/, double /*down*/) { return false; }  // true: it has scrolled
  virtual void fill(const Fill&) {}
  virtual void stroke(Colour, double /*width*/) {}
  virtual void tint(Colour) {}
  virtual void filter(Filter, double /*strength*/) {}
  virtual std::string describe() const { return {}; }  // the picture's path or the text, for tests
};

enum class Which { x, y, xScale, yScale, rotation, alpha, maskXScale, maskYScale };
inline constexpr int movingValues = 8;

struct AsOne;  // a group that is painted as one picture

class Node {
 public:
  // What every touch and every frame reads stands first.
  int uses = 0;       // handles, and one for standing in a group
  int listening = 0;  // nodes in this subtree, itself included, that take touches or taps
  bool removed = false, visible = true, isGroup = false;
  bool touchableWhenClear = false, swallows = false, keepsTyping = false;
  bool isCut = false;
  bool aboveAll = false;  // stays on top of its siblings: an alert
  bool isButton = false;  // two fingers that come down on it together press it once
  // Siblings and children, from the bottom up.
  Node *parent = nullptr, *below = nullptr, *above = nullptr, *lowest = nullptr, *highest = nullptr;
  Blend blend = Blend::normal;
  Anchor anchor;
  std::array<double, movingValues> values{0, 0, 1, 1, 0, 1, 1, 1};  // by Which
  double width = 0, height = 0;
  std::unique_ptr<Matrix> placed;  // in place of these values: a character's bone carries it
  double maskX = 0, maskY = 0;
  std::shared_ptr<Source> mask;
  std::shared_ptr<Pixels> maskPixels;  // read at the first touch
  std::shared_ptr<AsOne> asOne;

  std::unique_ptr<Content> content;
  std::string name;
  Handler<Touch> touched;
  Handler<Tap> tapped;
  std::function<void()> pressed, released;  // of a button
  Lift lift = onIt;
  std::vector<std::function<void()>> atRemoval;     // what goes first: a physics body, a focus
  void (*onChange)() = nullptr;                     // of what has a physics body
  std::array<Move::State*, movingValues> movers{};  // the transition that owns each value

  double operator[](Which value) const { return values[static_cast<int>(value)]; }
  void set(Which value, double number);  // as by the app: ends the transition of that value

  // From the own units (0,0 to width,height; a group: its children's coordinates) to the parent's.
  Matrix place() const;
  Matrix toCanvas() const;
  Matrix maskPlace() const;  // from the mask picture's units to the group's
  Matrix cutPlace() const;   // from the own units to the origin that the anchor names
  void listens(int change);  // keeps `listening` right up to the root
  void into(Node& parent);   // on top of what is in it
  void remove();             // for good, with all that is in it
  void changed() const;      // the next frame is painted, when it shows
};

// A new node on top of the stage. Each kind of object is made by this.
Object place(std::unique_ptr<Content> content, double width, double height);

Node& stage();     // the root that screens stand on
Node& floaters();  // the root above it

bool takeChanged();  // whether something visible has changed since the last time
void paintStage(Painter& painter);
// One with all that is in it.
void paintNode(Painter& painter, const Node& node, const Matrix& parent, double alpha);

// Decodes nothing yet, but reads the file whole: it may be gone right afterwards. Null when it can't be a
// picture.
std::shared_ptr<Source> pictureSource(const Path& file);

// The same through a filter, whose pixels are made when it is painted.
std::shared_ptr<Source> filtered(std::shared_ptr<Source> source, Filter filter, double strength);

// A picture that stands in no file.
Object picture(std::shared_ptr<Source> source, std::string name);

}  // namespace engine
