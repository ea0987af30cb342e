// A fixture for tests of what is painted: an empty stage, the screen's pixels, and simulated time.
#pragma once

#include "engine/paint/surface.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "tests/engine/engine_test.h"

namespace engine {

inline constexpr Colour red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1};

class Scene : public EngineTest {
 protected:
  ~Scene() override {
    while (stage().highest) stage().highest->remove();
  }
  static void advance(Ms time) {
    for (int frames = int(time / 1s * 60 + 0.5); frames > 0; --frames) runFrame(1000ms / 60.0);
  }

  void look(double scale = 1) { seen = screenPixels(scale); }
  Colour at(double x, double y) const {
    std::uint32_t pixel = seen.rgba.at(std::size_t(y) * seen.width + std::size_t(x));
    auto channel = [=](int shift) { return (pixel >> shift & 255) / 255.0; };
    return {channel(0), channel(8), channel(16), channel(24)};
  }
  void expectAt(double x, double y, Colour wanted, const char* what) const {
    Colour colour = at(x, y);
    EXPECT_TRUE(std::abs(colour.r - wanted.r) < 0.02 && std::abs(colour.g - wanted.g) < 0.02 &&
                std::abs(colour.b - wanted.b) < 0.02 && std::abs(colour.a - wanted.a) < 0.02)
        << what << " at " << x << ", " << y << " is " << colour.r << ", " << colour.g << ", " << colour.b
        << ", " << colour.a;
  }
  void lookAt(const Path& file) {  // a picture file instead of the screen
    auto source = pictureSource(file);
    ASSERT_TRUE(source) << file.name;
    seen = source->pixels(source->supported({}));
  }

  Pixels seen;
};

}  // namespace engine
