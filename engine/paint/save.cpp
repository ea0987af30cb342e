#include "engine/paint/save.h"

#include <cmath>

#include "engine/paint/surface.h"
#include "engine/stage/background.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"

namespace engine {
namespace {

constexpr Box canvas{0, 0, canvasWidth, canvasHeight};

// Returns the area that a picture of the object shows. For a clipped group this is the group's whole
// rectangle, even if its content is smaller.
Box areaOf(const Object& object) {
  if (!object.node()) return canvas;
  const Node& node = *object.node();
  if (!node.isGroup || !node.isClipped) return object.bounds();
  return boundingBox(node.toCanvas() * node.anchorOffset(), {0, 0, node.width, node.height});
}

std::optional<Bytes> pictureFile(const Object& object, const SaveOptions& options, bool jpeg) {
  auto pixels = pixelsOf(object, options, !object.node() ? backgroundColour() : jpeg ? white : clear);
  if (!pixels) return {};
  return jpeg ? jpegOf(*pixels) : pngOf(*pixels);
}

class ScreenPicture : public Source {
 public:
  explicit ScreenPicture(Pixels pixels, double width, double height) : pixels_(std::move(pixels)) {
    this->width = width;
    this->height = height;
  }
  Resolution supported(Resolution) const override {
    return {pixels_.width / width, pixels_.height / height, 0, 0};
  }
  Pixels pixels(Resolution) override { return pixels_; }

 private:
  Pixels pixels_;
};

}  // namespace

std::optional<Pixels> pixelsOf(const Object& object, const SaveOptions& options, Colour background) {
  constexpr double limit = 8192;  // pixels per side
  Box area = options.area ? *options.area : areaOf(object);
  double width = std::round(area.width() * (options.sharp ? 2 : 1)),
         height = std::round(area.height() * (options.sharp ? 2 : 1));
  if (!(width >= 1 && height >= 1 && width <= limit && height <= limit)) {
    print(width > limit || height > limit ? "The area is too large for one picture"
                                          : "The area for the picture is empty");
    return {};
  }
  Matrix parent;
  if (object.node() && object.node()->parent) parent = object.node()->parent->toCanvas();
  return paintPixels(
      area, int(width), int(height),
      [&](Painter& painter) {
        object.node() ? paintNode(painter, *object.node(), parent, 1) : paintStage(painter);
      },
      background);
}

bool savePicture(const Object& object, const Path& file, SaveOptions options) {
  bool jpeg = file.name.ends_with(".jpg") || file.name.ends_with(".jpeg");
  auto bytes = pictureFile(object, options, jpeg);
  return bytes && writeFile(file, *bytes);
}

bool saveToLibrary(const Object& object, SaveOptions options) {
  auto bytes = pictureFile(object, options, false);
  return bytes && addToPictures("Storymint " + formatTime("%Y-%m-%d %H.%M.%S") + ".png", *bytes);
}

Object pictureOfScreen() {
  auto screen = std::make_shared<ScreenPicture>(screenPixels(), canvasWidth, canvasHeight);
  return picture(std::move(screen), "the screen").at(centreX, centreY);
}

}  // namespace engine
