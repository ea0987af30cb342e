#include "engine/stage/drawing.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/node.h"

namespace engine {
namespace {

// The picture into which all strokes are painted. Its pixels exist only in the painter's texture.
class Layer : public Source {
 public:
  Layer(double width, double height) {
    this->width = width;
    this->height = height;
  }
  Resolution supported(Resolution) const override { return resolution_; }
  Pixels pixels(Resolution resolution) override {
    int across = int(std::lround(resolution.x * width)), down = int(std::lround(resolution.y * height));
    return {across, down, std::vector<std::uint32_t>(std::size_t(across) * down)};
  }
  // Adapts the resolution to the screen's. Returns true if it has changed. When the window grows, the
  // resolution grows in a few large steps, because each step makes the drawing a little less sharp.
  bool adaptTo(const Resolution& canvas) {
    const double pixelDensity = std::max(canvas.x, canvas.y);
    const double limit = std::max(1.0, longestSide / std::max(width, height));
    if (pixelsPerUnit_ >= std::min(pixelDensity, limit)) return false;
    pixelsPerUnit_ =
        std::min(limit, pixelsPerUnit_ > 0 ? std::ceil(2 * pixelDensity) / 2 : std::max(1.0, pixelDensity));
    resolution_ = {std::ceil(width * pixelsPerUnit_) / width, std::ceil(height * pixelsPerUnit_) / height, 0,
                   0};
    return true;
  }

 private:
  double pixelsPerUnit_ = 0;
  Resolution resolution_;
};

class DrawingContent : public Content {
 public:
  DrawingContent(double width, double height) : layer_(width, height) {}
  std::string describe() const override { return "drawing"; }

  void draw(double x1, double y1, double x2, double y2, const Pen& pen, bool isRound) {
    pending_.push_back({x1, y1, x2, y2, pen, isRound, {}});
  }
  void add(const Object& object) { pending_.push_back({0, 0, 0, 0, {}, false, object}); }
  void clear() {
    for (const Stroke& stroke : std::exchange(pending_, {})) stroke.object.remove();
    mustClear_ = hasContent_;
  }

  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    if (pending_.empty() && !hasContent_) return;
    if (layer_.adaptTo(painter.canvasResolution()) || mustClear_ || !pending_.empty()) {
      hasContent_ = true;
      auto strokes = std::exchange(pending_, {});
      painter.paintInto(layer_, [&] {
        Shape all{.width = layer_.width, .height = layer_.height};
        if (std::exchange(mustClear_, false)) painter.shape(all, {}, 1, Blend::erase);
        for (const Stroke& stroke : strokes) paint(painter, stroke);
      });
    }
    const auto stretch = Matrix::stretch(node.width / layer_.width, node.height / layer_.height);
    painter.picture(layer_, transform * stretch, {1, 1, 1, alpha}, node.blend);
  }

 private:
  struct Stroke {
    double x1, y1, x2, y2;
    Pen pen;
    bool isRound;  // its ends are round, and reach half the pen's width beyond the two points
    Object object;
  };

  static void paint(Painter& painter, const Stroke& stroke) {
    if (stroke.object.node()) {
      paintNode(painter, *stroke.object.node(), {}, 1);
      stroke.object.remove();
      return;
    }
    double x = stroke.x2 - stroke.x1, y = stroke.y2 - stroke.y1, length = std::hypot(x, y);
    double width = stroke.pen.width, beyond = stroke.isRound ? width / 2 : 0;
    Matrix along = length > 0 ? Matrix{x / length, y / length, -y / length, x / length, stroke.x1, stroke.y1}
                              : Matrix::shift(stroke.x1, stroke.y1);
    Shape shape{.width = length + 2 * beyond, .height = width, .radius = beyond, .fill = stroke.pen.colour};
    painter.shape(shape, along * Matrix::shift(-beyond, -width / 2), 1,
                  stroke.pen.erases ? Blend::erase : Blend::normal);
  }

  Layer layer_;
  std::vector<Stroke> pending_;  // painted in the next frame, when a painter is available
  bool hasContent_ = false, mustClear_ = false;
};

DrawingContent* drawingContentOf(const Object& object) {
  return object.exists() ? dynamic_cast<DrawingContent*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Drawing drawing(double width, double height) {
  width = std::max(1.0, width);
  height = std::max(1.0, height);
  return createNode(std::make_unique<DrawingContent>(width, height), width, height);
}

const Drawing& Drawing::dot(double x, double y, Pen pen) const { return stroke(x, y, x, y, pen); }

const Drawing& Drawing::stroke(double x1, double y1, double x2, double y2, Pen pen) const {
  if (auto* content = drawingContentOf(*this)) {
    content->draw(x1, y1, x2, y2, pen, true);
    node()->changed();
  }
  return *this;
}

const Drawing& Drawing::line(double x1, double y1, double x2, double y2, Pen pen) const {
  if (auto* content = drawingContentOf(*this)) {
    content->draw(x1, y1, x2, y2, pen, false);
    node()->changed();
  }
  return *this;
}

const Drawing& Drawing::add(const Object& object) const {
  auto* content = drawingContentOf(*this);
  if (!content || !object.exists()) {
    object.remove();
    return *this;
  }
  object.node()->into(*node());
  content->add(object);
  return *this;
}

const Drawing& Drawing::clear() const {
  if (auto* content = drawingContentOf(*this)) {
    content->clear();
    node()->changed();
  }
  return *this;
}

}  // namespace engine
