#include "engine/paint/save.h"

#include <cmath>

#include "engine/paint/surface.h"
#include "engine/stage/ground.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Box canvas{0, 0, canvasWidth, canvasHeight};

// A group that is cut to a rectangle gives all of it, however little stands in it.
Box areaOf(const Object& object) {
  if (!object.node()) return canvas;
  const Node& node = *object.node();
  if (!node.isGroup || !node.isCut) return object.bounds();
  return hull(node.toCanvas() * node.cutPlace(), {0, 0, node.width, node.height});
}

std::optional<Bytes> pictureFile(const Object& object, const Saving& how, bool jpeg) {
  auto pixels = pixelsOf(object, how, !object.node() ? groundColour() : jpeg ? white : clear);
  if (!pixels) return {};
  return jpeg ? jpegOf(*pixels) : pngOf(*pixels);
}

class Still : public Source {
 public:
  explicit Still(Pixels pixels, double width, double height) : pixels_(std::move(pixels)) {
    this->width = width;
    this->height = height;
  }
  Sharpness offered(Sharpness) const override {
    return {pixels_.width / width, pixels_.height / height, 0, 0};
  }
  Pixels pixels(Sharpness) override { return pixels_; }

 private:
  Pixels pixels_;
};

}  // namespace

std::optional<Pixels> pixelsOf(const Object& object, const Saving& how, Colour ground) {
  constexpr double most = 8192;  // pixels a side
  Box area = how.area ? *how.area : areaOf(object);
  double width = std::round(area.width() * (how.sharp ? 2 : 1)),
         height = std::round(area.height() * (how.sharp ? 2 : 1));
  if (!(width >= 1 && height >= 1 && width <= most && height <= most)) {
    print(width > most || height > most ? "Too large for one picture" : "Nothing there to make a picture of");
    return {};
  }
  Matrix parent;
  if (object.node() && object.node()->parent) parent = object.node()->parent->toCanvas();
  return paintPixels(
      area, int(width), int(height),
      [&](Painter& painter) {
        object.node() ? paintNode(painter, *object.node(), parent, 1) : paintStage(painter);
      },
      ground);
}

bool savePicture(const Object& object, const Path& file, Saving how) {
  bool jpeg = file.name.ends_with(".jpg") || file.name.ends_with(".jpeg");
  auto bytes = pictureFile(object, how, jpeg);
  return bytes && writeFile(file, *bytes);
}

bool saveToLibrary(const Object& object, Saving how) {
  auto bytes = pictureFile(object, how, false);
  return bytes && addToPictures("Storymint " + timeText("%Y-%m-%d %H.%M.%S") + ".png", *bytes);
}

Object pictureOfScreen() {
  auto still = std::make_shared<Still>(screenPixels(), canvasWidth, canvasHeight);
  return picture(std::move(still), "the screen").at(centreX, centreY);
}

}  // namespace engine
