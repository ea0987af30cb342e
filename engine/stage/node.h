// What an Object points to: one thing on the stage. For the engine's own folders; the app uses Object.
#pragma once

#include <array>
#include <memory>

#include "engine/stage/move.h"
#include "engine/stage/object.h"
#include "engine/stage/painter.h"
#include "engine/touch/touch.h"

namespace engine {

// What a node draws and can do besides standing there: a picture, a shape, a text, a field, a sprite.
class Content {
 public:
  virtual ~Content() = default;
  virtual bool loaded() const { return true; }
  // `place` takes the node's own units (0,0 to width,height) to the canvas; alpha is that of all its parents too.
  virtual void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) = 0;
  virtual void resized(Node&) {}  // the node's width or height was set
  virtual std::string describe() const { return {}; }  // the picture's path or the text, for tests
};

enum class Which { x, y, xScale, yScale, rotation, alpha, maskXScale, maskYScale };
inline constexpr int movingValues = 8;

class Node {
 public:
  int uses = 0;  // handles, and one for standing in a group
  bool removed = false, visible = true, isGroup = false;
  bool touchableWhenClear = false, swallows = false, keepsTyping = false;
  bool isCut = false;
  Blend blend = Blend::normal;
  Anchor anchor;
  std::array<double, movingValues> values{0, 0, 1, 1, 0, 1, 1, 1};  // by Which
  double width = 0, height = 0;
  double maskX = 0, maskY = 0;
  std::shared_ptr<Source> mask;

  // Siblings and children, from the bottom up.
  Node *parent = nullptr, *below = nullptr, *above = nullptr, *lowest = nullptr, *highest = nullptr;
  int listening = 0;  // nodes in this subtree, itself included, that take touches or taps

  std::unique_ptr<Content> content;
  std::string name;
  Handler<Touch> touched;
  Handler<Tap> tapped;
  std::vector<std::function<void()>> atRemoval;  // what has to go along: a physics body, a focus
  std::array<Move::State*, movingValues> movers{};  // the transition that owns each value

  double operator[](Which value) const { return values[static_cast<int>(value)]; }
  void set(Which value, double number);  // as by the app: ends the transition of that value

  // From the own units (0,0 to width,height; a group: its children's coordinates) to the parent's.
  Matrix place() const;
  Matrix toCanvas() const;
  Matrix maskPlace() const;  // from the mask picture's units to the group's
  void takesTouches(bool newly);  // keeps `listening` right up to the root
  void ended();                   // leaves its parent for good
};

// A new node on top of the stage. Each kind of object is made by this.
Object place(std::unique_ptr<Content> content, double width, double height);

Node& stage();     // the root that screens stand on
Node& floaters();  // the root above it

void changed();         // something visible has changed: the next frame is painted
bool takeChanged();     // whether it had, and forgets it
void paintStage(Painter& painter);

// Decodes nothing yet, but reads the file whole: it may be gone right afterwards. Null when it can't be a picture.
std::shared_ptr<Source> pictureSource(const Path& file, double width = 0, double height = 0);
std::string pictureName(const Source& source);

}  // namespace engine
