#include "engine/stage/drawing.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/node.h"

namespace engine {
namespace {

// The pixels stand with the painter alone.
class Layer : public Source {
 public:
  Layer(double width, double height) {
    this->width = width;
    this->height = height;
  }
  Sharpness offered(Sharpness) const override { return sharpness_; }
  Pixels pixels(Sharpness offered) override {
    int across = int(std::lround(offered.x * width)), down = int(std::lround(offered.y * height));
    return {across, down, std::vector<std::uint32_t>(std::size_t(across) * down)};
  }
  // As sharp as the screen. A window that grows makes it sharper in a few large steps, since each takes over
  // what is there.
  bool sharpen(double pixels) {
    const double most = std::max(1.0, longestSide / std::max(width, height));
    if (made_ >= std::min(pixels, most)) return false;
    made_ = std::min(most, made_ > 0 ? std::ceil(2 * pixels) / 2 : std::max(1.0, pixels));
    sharpness_ = {std::ceil(width * made_) / width, std::ceil(height * made_) / height, 0, 0};
    return true;
  }

 private:
  double made_ = 0;
  Sharpness sharpness_;
};

class DrawingContent : public Content {
 public:
  DrawingContent(double width, double height) : layer_(width, height) {}
  std::string describe() const override { return "drawing"; }

  void draw(double x1, double y1, double x2, double y2, const Pen& pen, bool isRound) {
    waiting_.push_back({x1, y1, x2, y2, pen, isRound, {}});
  }
  void add(const Object& object) { waiting_.push_back({0, 0, 0, 0, {}, false, object}); }
  void clear() {
    for (const Stroke& stroke : std::exchange(waiting_, {})) stroke.object.remove();
    cleared_ = used_;
  }

  void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) override {
    if (waiting_.empty() && !used_) return;
    if (layer_.sharpen(painter.sharpness()) || cleared_ || !waiting_.empty()) {
      used_ = true;
      auto strokes = std::exchange(waiting_, {});
      painter.paintInto(layer_, [&] {
        Shape all{.width = layer_.width, .height = layer_.height};
        if (std::exchange(cleared_, false)) painter.shape(all, {}, 1, Blend::erase);
        for (const Stroke& stroke : strokes) paint(painter, stroke);
      });
    }
    const auto stretch = Matrix::stretch(node.width / layer_.width, node.height / layer_.height);
    painter.picture(layer_, place * stretch, {1, 1, 1, alpha}, node.blend);
  }

 private:
  struct Stroke {
    double x1, y1, x2, y2;
    Pen pen;
    bool isRound;  // at its ends, which reach half the pen's width beyond them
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
  std::vector<Stroke> waiting_;  // for the next frame, where a painter is at hand
  bool used_ = false, cleared_ = false;
};

DrawingContent* drawnBy(const Object& object) {
  return object.exists() ? dynamic_cast<DrawingContent*>(object.node()->content.get()) : nullptr;
}

}  // namespace

Drawing drawing(double width, double height) {
  width = std::max(1.0, width);
  height = std::max(1.0, height);
  return place(std::make_unique<DrawingContent>(width, height), width, height);
}

const Drawing& Drawing::dot(double x, double y, Pen pen) const { return stroke(x, y, x, y, pen); }

const Drawing& Drawing::stroke(double x1, double y1, double x2, double y2, Pen pen) const {
  if (auto* content = drawnBy(*this)) {
    content->draw(x1, y1, x2, y2, pen, true);
    node()->changed();
  }
  return *this;
}

const Drawing& Drawing::line(double x1, double y1, double x2, double y2, Pen pen) const {
  if (auto* content = drawnBy(*this)) {
    content->draw(x1, y1, x2, y2, pen, false);
    node()->changed();
  }
  return *this;
}

const Drawing& Drawing::add(const Object& object) const {
  auto* content = drawnBy(*this);
  if (!content || !object.exists()) {
    object.remove();
    return *this;
  }
  object.node()->into(*node());
  content->add(object);
  return *this;
}

const Drawing& Drawing::clear() const {
  if (auto* content = drawnBy(*this)) {
    content->clear();
    node()->changed();
  }
  return *this;
}

}  // namespace engine
