#include "engine/touch/hit_test.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "engine/stage/node.h"

namespace engine {
namespace {

bool inBox(const Node& node, double x, double y) {
  return node.width > 0 && node.height > 0 && x >= 0 && y >= 0 && x < node.width && y < node.height;
}

bool isMaskedOut(Node& node, double x, double y) {
  auto [u, v] = node.maskTransform().inverse()(x, y);
  if (u < 0 || v < 0 || u >= node.mask->width || v >= node.mask->height) return true;
  if (!node.maskPixels)
    node.maskPixels = std::make_shared<Pixels>(node.mask->pixels(node.mask->supported({})));
  auto& pixels = *node.maskPixels;
  if (!pixels.width) return false;
  int column = std::min(pixels.width - 1, int(u / node.mask->width * pixels.width));
  int row = std::min(pixels.height - 1, int(v / node.mask->height * pixels.height));
  return (pixels.rgba[std::size_t(row) * pixels.width + column] & 0xff) < 128;
}

// Converts a point from the parent's units to the node's own. The result is the same as with the inverse of
// node.transform(). But this function is called for thousands of nodes, and it is faster without a matrix.
// Returns false if the node is scaled to nothing.
bool toLocal(const Node& node, double& x, double& y) {
  if (node.transformOverride) {
    std::tie(x, y) = node.transform().inverse()(x, y);
    return node.transformOverride->determinant() != 0;
  }
  double xScale = node[Property::xScale], yScale = node[Property::yScale];
  if (xScale == 0 || yScale == 0) return false;
  x -= node[Property::x];
  y -= node[Property::y];
  if (double degrees = node[Property::rotation]; degrees != 0) {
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

// Returns true if the point is outside of the object. This test is quick, but can't judge groups and rotated
// objects: for them it returns false, and `collect` has to test them.
bool misses(const Node& node, double x, double y) {
  if (node.isGroup || node.transformOverride || node[Property::rotation] != 0) return false;
  const double width = node.width * node[Property::xScale], height = node.height * node[Property::yScale];
  const double right = x - node[Property::x] + node.anchor.x * width,
               down = y - node[Property::y] + node.anchor.y * height;
  return right * (width - right) < 0 || down * (height - down) < 0;
}

bool hasListener(const Node& node) { return node.touched || node.tapped || node.swallows; }

// Collects the objects with listeners at a point, topmost first. `x` and `y` are in the parent's units.
// Returns true if the node can be touched at the point. A group can be touched where one of its children can.
// So if a group has a listener, all its visible children have to be tested, even those without listeners. For
// them `mustKnowHit` is true.
bool collect(Node& node, double x, double y, double alpha, bool mustKnowHit, std::vector<Object>& found) {
  if (!node.visible || (!mustKnowHit && !node.listenerCount)) return false;
  alpha = node.touchableWhenClear ? 1 : alpha * node[Property::alpha];
  if (!toLocal(node, x, y)) return false;
  bool hit = false;
  if (node.isGroup) {
    if (node.isClipped) {
      auto [cutX, cutY] = node.anchorOffset().inverse()(x, y);
      if (!inBox(node, cutX, cutY)) return false;
    }
    if (node.mask && isMaskedOut(node, x, y)) return false;
    bool needsHits = mustKnowHit || hasListener(node);
    for (Node* child = node.highest; child; child = child->below)
      if (child->visible && (needsHits || child->listenerCount) && !misses(*child, x, y))
        hit |= collect(*child, x, y, alpha, needsHits, found);
  } else {
    hit = inBox(node, x, y) && alpha > 0;
  }
  if (hit && hasListener(node)) found.emplace_back(&node);
  return hit;
}

}  // namespace

std::vector<Object> hitTest(double x, double y) {
  std::vector<Object> found;
  collect(floatingRoot(), x, y, 1, false, found);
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

bool isReachable(const Object& object, double x, double y) {
  std::tie(x, y) = nearestOn(object, x, y);
  for (auto& candidate : hitTest(x, y)) {
    const Node& node = *candidate.node();
    if (candidate == object) return true;
    if (node.swallows || node.isButton) return false;
  }
  return false;
}

Object listenerAt(double x, double y) {
  const auto found = hitTest(x, y);
  return found.empty() ? Object() : found.front();
}
bool isButton(const Object& object) { return object.node() && object.node()->isButton; }

}  // namespace engine
