// The scene graph and the handles to its nodes.
#include "engine/stage/object.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/background.h"
#include "engine/stage/node.h"

namespace engine {

// The cached picture of a group (see `Group::cacheAsPicture`). It covers the whole canvas in the window's
// resolution.
struct CachedGroup : Source {
  static inline int count = 0;
  CachedGroup() { ++count; }
  ~CachedGroup() override { --count; }
  Resolution supported(Resolution) const override { return canvasResolution; }
  Pixels pixels(Resolution) override {
    const int across = int(std::lround(width * canvasResolution.x)),
              down = int(std::lround(height * canvasResolution.y));
    return {across, down, std::vector<std::uint32_t>(std::size_t(across) * down)};
  }

  Resolution canvasResolution;
  Matrix transform;  // the transform and the opacity that it was painted with
  double alpha = 0;
  bool isValid = false;
};

namespace {

bool anythingChanged = true;
Colour background = black;

Node& newRoot() {
  auto* root = new Node;
  root->isGroup = true;
  root->referenceCount = 1;
  return *root;
}

void detach(Node& node) {
  Node* parent = node.parent;
  if (!parent) return;
  (node.below ? node.below->above : parent->lowest) = node.above;
  (node.above ? node.above->below : parent->highest) = node.below;
  parent->addToListenerCount(-node.listenerCount);
  node.parent = node.below = node.above = nullptr;
}

void attach(Node& node, Node& parent, bool onTop) {
  node.parent = &parent;
  node.below = onTop ? parent.highest : nullptr;
  while (node.below && node.below->aboveAll && !node.aboveAll) node.below = node.below->below;
  node.above = node.below ? node.below->above : parent.lowest;
  (node.below ? node.below->above : parent.lowest) = &node;
  (node.above ? node.above->below : parent.highest) = &node;
  parent.addToListenerCount(node.listenerCount);
}

void moveTo(Node& node, Node& parent, bool onTop) {
  for (Node* up = &parent; up; up = up->parent)
    if (up == &node) return;  // a group can't contain itself
  node.changed();
  detach(node);
  attach(node, parent, onTop);
  node.changed();
}

// Returns the bounding box on the canvas, or nothing if nothing is visible.
std::optional<Box> visibleBounds(const Node& node, const Matrix& parent) {
  Matrix transform = parent * node.transform();
  if (!node.isGroup && !node.width && !node.height) return {};  // an empty text, a missing picture
  if (!node.isGroup) return boundingBox(transform, {0, 0, node.width, node.height});
  std::optional<Box> all;
  for (Node* child = node.lowest; child; child = child->above) {
    if (!child->visible) continue;
    if (auto box = visibleBounds(*child, transform))
      all = all ? Box{std::min(all->left, box->left), std::min(all->top, box->top),
                      std::max(all->right, box->right), std::max(all->bottom, box->bottom)}
                : *box;
  }
  if (all && node.isClipped)
    all = intersection(*all, boundingBox(transform * node.anchorOffset(), {0, 0, node.width, node.height}));
  if (all && node.mask)
    all = intersection(
        *all, boundingBox(transform * node.maskTransform(), {0, 0, node.mask->width, node.mask->height}));
  if (all && (all->right < all->left || all->bottom < all->top)) all.reset();
  return all;
}

}  // namespace

Node& stage() {
  static Node& root = newRoot();
  return root;
}

Node& floatingRoot() {
  static Node& root = newRoot();
  return root;
}

bool takeChanged() { return std::exchange(anythingChanged, false); }

// ---- Node ----

void Node::changed() const {
  if (onChange) onChange();
  if (anythingChanged && !CachedGroup::count) return;
  for (const Node* up = this; up; up = up->parent) {
    if (up->cachedGroup) up->cachedGroup->isValid = false;
    if (up == &stage() || up == &floatingRoot()) anythingChanged = true;
    if (up != this && !up->visible) return;
  }
}

void Node::set(Property which, double number) {
  int i = static_cast<int>(which);
  movers[i] = nullptr;
  if (values[i] == number) return;
  values[i] = number;
  if (visible) changed();
}

Matrix Node::transform() const {
  if (transformOverride) return isGroup ? *transformOverride : *transformOverride * anchorOffset();
  const Node& self = *this;
  const Matrix transform = Matrix::pose(self[Property::x], self[Property::y], self[Property::rotation],
                                        self[Property::xScale], self[Property::yScale]);
  return isGroup ? transform : transform * anchorOffset();
}

Matrix Node::anchorOffset() const { return Matrix::shift(-anchor.x * width, -anchor.y * height); }

Matrix Node::maskTransform() const {
  const Node& self = *this;
  double xScale = self[Property::maskXScale], yScale = self[Property::maskYScale];
  return {xScale, 0, 0, yScale, maskX - mask->width / 2 * xScale, maskY - mask->height / 2 * yScale};
}

Matrix Node::toCanvas() const {
  Matrix all = transform();
  for (const Node* up = parent; up; up = up->parent) all = up->transform() * all;
  return all;
}

void Node::addToListenerCount(int change) {
  if (change)
    for (Node* up = this; up; up = up->parent) up->listenerCount += change;
}

void Node::into(Node& parent) { moveTo(*this, parent, true); }

void Node::remove() {
  if (removed) return;
  Object keepAlive(this);
  for (auto& act : std::exchange(atRemoval, {})) act();
  // If this node is a text field in use, `atRemoval` has ended the typing and called the field's callback.
  // This callback may already have removed the node.
  if (removed) return;
  changed();
  while (highest) highest->remove();
  removed = true;
  movers = {};
  bool hadParent = parent;
  detach(*this);
  touched = {};
  tapped = {};
  pressed = released = nullptr;
  if (hadParent) --referenceCount;
}

Object createNode(std::unique_ptr<Content> content, double width, double height) {
  auto* node = new Node;
  node->content = std::move(content);
  node->isGroup = !node->content;
  node->width = width;
  node->height = height;
  node->referenceCount = 1;
  attach(*node, stage(), true);
  node->changed();
  return Object(node);
}

// ---- Object ----

Object::Object(Node* node) : node_(node) {
  if (node_) ++node_->referenceCount;
}
Object::Object(const Object& other) : Object(other.node_) {}
Object::~Object() {
  if (node_ && --node_->referenceCount == 0) delete node_;
}

bool Object::exists() const { return node_ && !node_->removed; }
bool Object::loaded() const { return node_ && (!node_->content || node_->content->loaded()); }
void Object::remove() const {
  if (!exists()) return;
  Object keepAlive = *this;  // this handle may be destroyed along with the object
  keepAlive.node_->remove();
}

double Object::x() const { return node_ ? (*node_)[Property::x] : 0; }
double Object::y() const { return node_ ? (*node_)[Property::y] : 0; }
double Object::xScale() const { return node_ ? (*node_)[Property::xScale] : 0; }
double Object::yScale() const { return node_ ? (*node_)[Property::yScale] : 0; }
double Object::rotation() const { return node_ ? (*node_)[Property::rotation] : 0; }
double Object::alpha() const { return node_ ? (*node_)[Property::alpha] : 0; }

static const Object& set(const Object& object, Property which, double value) {
  if (object.exists()) object.node()->set(which, value);
  return object;
}
const Object& Object::x(double value) const { return set(*this, Property::x, value); }
const Object& Object::y(double value) const { return set(*this, Property::y, value); }
const Object& Object::xScale(double value) const { return set(*this, Property::xScale, value); }
const Object& Object::yScale(double value) const { return set(*this, Property::yScale, value); }
const Object& Object::rotation(double value) const { return set(*this, Property::rotation, value); }
const Object& Object::alpha(double value) const { return set(*this, Property::alpha, value); }

double Object::width() const { return node_ ? node_->width : 0; }
double Object::height() const { return node_ ? node_->height : 0; }
const Object& Object::size(double width, double height) const {
  if (!exists()) return *this;
  node_->width = width;
  node_->height = height;
  if (node_->content) node_->content->resized(*node_);
  node_->changed();
  return *this;
}

const Object& Object::anchor(Anchor anchor) const {
  if (!exists()) return *this;
  node_->anchor = anchor;
  if (node_->content) node_->content->resized(*node_);
  node_->changed();
  return *this;
}
Anchor Object::anchor() const { return node_ ? node_->anchor : Anchor(); }

Box Object::bounds() const {
  if (!node_) return {};
  Matrix parent = node_->parent ? node_->parent->toCanvas() : Matrix();
  if (auto box = visibleBounds(*node_, parent)) return *box;
  auto [x, y] = parent(this->x(), this->y());  // nothing is visible: the object's position
  return {x, y, x, y};
}

bool Object::visible() const { return node_ && node_->visible; }
const Object& Object::visible(bool value) const {
  if (!exists() || node_->visible == value) return *this;
  node_->visible = value;
  node_->changed();
  return *this;
}

const Object& Object::name(std::string value) const {
  if (exists()) node_->name = std::move(value);
  return *this;
}
const std::string& Object::name() const {
  static const std::string none;
  return node_ ? node_->name : none;
}

const Object& Object::toFront() const {
  if (exists() && node_->parent && node_->above) moveTo(*node_, *node_->parent, true);
  return *this;
}
const Object& Object::toBack() const {
  if (exists() && node_->parent && node_->below) moveTo(*node_, *node_->parent, false);
  return *this;
}
const Object& Object::into(const Group& group) const {
  if (exists() && group.exists()) moveTo(*node_, *group.node(), true);
  return *this;
}
const Object& Object::floating() const {
  if (exists()) moveTo(*node_, floatingRoot(), true);
  return *this;
}
Group Object::parent() const {
  Node* parent = node_ ? node_->parent : nullptr;
  return parent == &stage() || parent == &floatingRoot() ? Group() : Group(Object(parent));
}

std::pair<double, double> Object::toCanvas(double x, double y) const {
  return node_ ? node_->toCanvas()(x, y) : std::pair(x, y);
}
std::pair<double, double> Object::fromCanvas(double x, double y) const {
  return node_ ? node_->toCanvas().inverse()(x, y) : std::pair(x, y);
}

template <class Change>
static const Object& change(const Object& object, Change look) {
  if (!object.exists() || !object.node()->content) return object;
  look(*object.node()->content);
  object.node()->changed();
  return object;
}
const Object& Object::fill(const Fill& fill) const {
  return change(*this, [&](Content& content) { content.fill(fill); });
}
const Object& Object::stroke(Colour colour, double width) const {
  return change(*this, [&](Content& content) { content.stroke(colour, width); });
}
const Object& Object::tint(Colour colour) const {
  return change(*this, [&](Content& content) { content.tint(colour); });
}
const Object& Object::filter(Filter filter, double strength) const {
  return change(*this, [&](Content& content) { content.filter(filter, strength); });
}
const Object& Object::blend(Blend blend) const {
  if (exists()) {
    node_->blend = blend;
    node_->changed();
  }
  return *this;
}

const Object& Object::onTouch(Handler<Touch> handler) const {
  if (!exists()) return *this;
  node_->addToListenerCount(bool(handler) - bool(node_->touched));
  node_->touched = std::move(handler);
  return *this;
}
const Object& Object::onTap(Handler<Tap> handler) const {
  if (!exists()) return *this;
  node_->addToListenerCount(bool(handler) - bool(node_->tapped));
  node_->tapped = std::move(handler);
  return *this;
}
const Object& Object::swallowTouches() const {
  if (exists() && !node_->swallows) {
    node_->swallows = true;
    node_->addToListenerCount(1);
  }
  return *this;
}
const Object& Object::touchableWhenClear() const {
  if (exists()) node_->touchableWhenClear = true;
  return *this;
}
const Object& Object::keepsTyping() const {
  if (exists()) node_->keepsTyping = true;
  return *this;
}

// ---- Group ----

Group::Group(const Object& object) : Object(object.node() && object.node()->isGroup ? object : Object()) {}

Group group() { return createNode(nullptr, 0, 0); }

std::vector<Object> Group::children() const {
  std::vector<Object> all;
  if (node())
    for (Node* child = node()->lowest; child; child = child->above) all.emplace_back(child);
  return all;
}

const Group& Group::clip(double width, double height) const {
  if (!exists()) return *this;
  node()->isClipped = true;
  size(width, height);
  return *this;
}

const Group& Group::mask(const Path& picture, double x, double y, double xScale, double yScale) const {
  if (!exists()) return *this;
  node()->mask = pictureSource(picture);
  node()->maskPixels = nullptr;
  return maskAt(x, y).maskScale(xScale, yScale);
}
const Group& Group::maskAt(double x, double y) const {
  if (exists()) {
    node()->maskX = x;
    node()->maskY = y;
    node()->changed();
  }
  return *this;
}
const Group& Group::maskScale(double xScale, double yScale) const {
  set(*this, Property::maskXScale, xScale);
  set(*this, Property::maskYScale, yScale);
  return *this;
}
const Group& Group::unmask() const {
  if (exists()) {
    node()->mask = nullptr;
    node()->changed();
  }
  return *this;
}

const Group& Group::cacheAsPicture(bool value) const {
  if (!exists() || value == bool(node()->cachedGroup)) return *this;
  node()->cachedGroup = value ? std::make_shared<CachedGroup>() : nullptr;
  node()->changed();
  return *this;
}

// ---- Painting ----

static void paintChildren(Painter& painter, const Node& group, const Matrix& transform, double alpha) {
  for (Node* child = group.lowest; child; child = child->above) paintNode(painter, *child, transform, alpha);
}

static void paintCached(Painter& painter, const Node& group, const Matrix& transform, double alpha) {
  if (!group.lowest) return;
  CachedGroup& cache = *group.cachedGroup;
  const auto canvasResolution = painter.canvasResolution();
  if (!cache.isValid || !(cache.transform == transform) || cache.alpha != alpha ||
      !(cache.canvasResolution == canvasResolution)) {
    cache.canvasResolution = canvasResolution;
    cache.transform = transform;
    cache.alpha = alpha;
    cache.isValid = true;
    cache.width = std::ceil(canvasWidth * canvasResolution.x) / canvasResolution.x;
    cache.height = std::ceil(canvasHeight * canvasResolution.y) / canvasResolution.y;
    painter.paintInto(cache, [&] {
      painter.shape({.width = cache.width, .height = cache.height}, {}, 1, Blend::erase);
      paintChildren(painter, group, transform, alpha);
    });
  }
  painter.picture(cache, {}, white, Blend::normal);
}

void paintNode(Painter& painter, const Node& node, const Matrix& parent, double alpha) {
  alpha *= node[Property::alpha];
  if (!node.visible || alpha <= 0) return;
  Matrix transform = parent * node.transform();
  if (!node.isGroup) return node.content->paint(painter, node, transform, alpha);
  if (node.isClipped) painter.pushMask(nullptr, node.width, node.height, transform * node.anchorOffset());
  if (node.mask)
    painter.pushMask(node.mask.get(), node.mask->width, node.mask->height, transform * node.maskTransform());
  if (node.cachedGroup)
    paintCached(painter, node, transform, alpha);
  else
    paintChildren(painter, node, transform, alpha);
  if (node.mask) painter.popMask();
  if (node.isClipped) painter.popMask();
}

void setBackgroundColour(Colour colour) {
  background = colour;
  anythingChanged = true;
}
Colour backgroundColour() { return background; }

void paintStage(Painter& painter) {
  paintNode(painter, stage(), {}, 1);
  paintNode(painter, floatingRoot(), {}, 1);
}

}  // namespace engine
