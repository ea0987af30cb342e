// Pictures and shapes.
#include <algorithm>
#include <cmath>

#include "engine/stage/node.h"

namespace engine {
namespace {

class PictureContent : public Content {
 public:
  PictureContent(std::string name, std::shared_ptr<Source> source)
      : name_(std::move(name)), plain_(std::move(source)), source_(plain_) {}
  bool loaded() const override { return source_ != nullptr; }
  void tint(Colour colour) override { tint_ = colour; }
  void filter(Filter filter, double strength) override {
    source_ = filter == Filter::none ? plain_ : filtered(source_, filter, strength);
  }
  std::string describe() const override { return name_; }
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    if (!source_ || !source_->width || !source_->height) return;
    const auto stretch = Matrix::stretch(node.width / source_->width, node.height / source_->height);
    painter.picture(*source_, transform * stretch, {tint_.r, tint_.g, tint_.b, tint_.a * alpha}, node.blend);
  }

 private:
  std::string name_;
  std::shared_ptr<Source> plain_, source_;
  Colour tint_ = white;
};

class ShapeContent : public Content {
 public:
  explicit ShapeContent(Shape shape, std::string kind) : shape_(std::move(shape)), kind_(std::move(kind)) {}
  void fill(const Fill& fill) override {
    shape_.fill = fill;
    shape_.picture = fill.picture.empty() ? nullptr : pictureSource(fill.picture);
  }
  void stroke(Colour colour, double width) override {
    shape_.stroke = colour;
    shape_.strokeWidth = width;
  }
  void resized(Node& node) override {
    shape_.width = node.width;
    shape_.height = node.height;
    if (kind_ == "circle") shape_.radius = std::min(node.width, node.height) / 2;
  }
  std::string describe() const override {
    return shape_.fill.picture.empty() ? kind_ : shape_.fill.picture.name;
  }
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    painter.shape(shape_, transform, alpha, node.blend);
  }

 private:
  Shape shape_;
  std::string kind_;
};

// A line between two opposite corners of the node's box.
class LineContent : public Content {
 public:
  LineContent(double x1, double y1, double x2, double y2, double width)
      : length_(std::hypot(x2 - x1, y2 - y1)), width_(width) {
    double turn = std::atan2(y2 - y1, x2 - x1), cosine = std::cos(turn), sine = std::sin(turn);
    shapeTransform_ = Matrix{cosine, sine, -sine, cosine, std::max(0.0, x1 - x2), std::max(0.0, y1 - y2)} *
                      Matrix::shift(0, -width / 2);
  }
  void fill(const Fill& fill) override { colour_ = fill.from; }
  void stroke(Colour colour, double width) override {
    shapeTransform_ = shapeTransform_ * Matrix::shift(0, (width_ - width) / 2);
    colour_ = colour;
    width_ = width;
  }
  std::string describe() const override { return "line"; }
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    Shape stroke;
    stroke.width = length_;
    stroke.height = width_;
    stroke.fill = colour_;
    painter.shape(stroke, transform * shapeTransform_, alpha, node.blend);
  }

 private:
  double length_, width_;
  Colour colour_ = white;
  Matrix shapeTransform_;  // from the painted shape to the node
};

Object shape(double width, double height, double radius, const char* kind) {
  Shape look;
  look.width = width;
  look.height = height;
  look.radius = radius;
  return createNode(std::make_unique<ShapeContent>(look, kind), width, height);
}

}  // namespace

Object picture(const Path& file) { return picture(file, 0, 0); }

Object picture(const Path& file, double width, double height) {
  auto source = pictureSource(file);
  if (!width && source) {
    width = source->width;
    height = source->height;
  }
  return createNode(std::make_unique<PictureContent>(file.name, source), width, height);
}

Object picture(std::shared_ptr<Source> source, std::string name) {
  double width = source ? source->width : 0, height = source ? source->height : 0;
  return createNode(std::make_unique<PictureContent>(std::move(name), std::move(source)), width, height);
}

const Object& Object::picture(const Path& file) const {
  if (!exists() || !dynamic_cast<PictureContent*>(node_->content.get())) return *this;
  auto source = pictureSource(file);
  if (source) {
    node_->width = source->width;
    node_->height = source->height;
  }
  node_->content = std::make_unique<PictureContent>(file.name, source);
  node_->changed();
  return *this;
}

Object rectangle(double width, double height) { return shape(width, height, 0, "rectangle"); }
Object roundedRectangle(double width, double height, double radius) {
  return shape(width, height, radius, "rounded rectangle");
}
Object circle(double radius) { return shape(2 * radius, 2 * radius, radius, "circle"); }

Object line(double x1, double y1, double x2, double y2, double width) {
  return createNode(std::make_unique<LineContent>(x1, y1, x2, y2, width), std::abs(x2 - x1),
                    std::abs(y2 - y1))
      .anchor({x2 >= x1 ? 0.0 : 1.0, y2 >= y1 ? 0.0 : 1.0})
      .at(x1, y1);
}

}  // namespace engine
