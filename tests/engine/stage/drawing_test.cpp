#include "engine/stage/drawing.h"

#include "tests/engine/stage/scene.h"

using namespace engine;

namespace {

class Draw : public Scene {
 protected:
  Draw() {
    rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(blue);
    layer = drawing(400, 200).at(300, 200);  // from (100, 100) to (500, 300)
  }
  Drawing layer;
};

TEST_F(Draw, StrokesStayAndAnEraserTouchesNothingBeneath) {
  layer.stroke(50, 50, 350, 50, {.width = 20, .colour = red}).dot(100, 150, {.width = 60, .colour = green});
  look();
  expectAt(300, 150, red, "the stroke");
  expectAt(142, 150, red, "its round end");
  expectAt(142, 142, blue, "beside it");
  expectAt(200, 250, green, "the dot");

  // Earlier strokes stay without being painted again.
  layer.dot(200, 50, {.width = 30, .erases = true});
  look();
  expectAt(300, 150, blue, "erased");
  expectAt(200, 150, red, "the rest of the stroke");
  look(2);
  expectAt(400, 300, red, "kept in the higher resolution");
  expectAt(400, 500, green, "with the dot");

  layer.alpha(0.5).rotation(180);
  look();
  expectAt(400, 150, {0, 0.5, 0.5}, "it turns and fades like any other object");
  layer.alpha(1).rotation(0);
  layer.clear();
  look();
  expectAt(200, 150, blue, "all gone");
  layer.dot(100, 50, {.colour = green}).clear();
  look();
  expectAt(200, 150, blue, "nothing was painted");
}

TEST_F(Draw, AnythingCanBePaintedIntoIt) {
  Object stamp = rectangle(100, 100).at(200, 100).fill(Gradient{red, green, false});
  stamp.onTap([] {});
  layer.add(stamp);
  layer.add(rectangle(20, 200).at(200, 100).alpha(0.5).blend(Blend::erase));
  look();
  EXPECT_FALSE(stamp.exists());
  expectAt(252, 200, {0.97, 0.03, 0}, "the stamp");
  expectAt(300, 200, {0.25, 0.25, 0.5}, "half erased");

  // A group clips a drawing like any other object. A drawing can be painted into another drawing.
  Group window = group();
  window.clip(100, 100).at(300, 200);
  layer.into(window).at(0, 0);
  Drawing inner = drawing(50, 50).at(200, 100);
  inner.dot(25, 25, {.width = 20, .colour = white});
  layer.add(inner);
  look();
  expectAt(300, 200, white, "the inner drawing");
  expectAt(280, 200, {0.7, 0.3, 0}, "the stamp around it");
  layer.dot(0, 0, {.width = 1000, .colour = red});
  look();
  expectAt(200, 200, blue, "outside the window");

  layer.remove();
  Object late = rectangle(100, 100);
  layer.add(late).dot(5, 5, {});
  EXPECT_FALSE(late.exists()) << "it doesn't stay on the stage by itself";
}

TEST_F(Draw, FiltersChangeAPictureAndAddUp) {
  Path half = documents / "half.png";
  Pixels pixels{40, 40, {}};
  for (int i = 0; i < 1600; ++i) pixels.rgba.push_back(i % 40 < 20 ? 0xff000000 : 0xffffffff);
  ASSERT_TRUE(writeFile(half, pngOf(pixels)));
  struct Case {
    Filter filter;
    double strength, dark, edge, light;
  };
  for (auto& [filter, strength, dark, edge, light] :
       std::vector<Case>{{Filter::none, 1, 0, 0, 1},
                         {Filter::blur, 8, 0, 0.46, 1},
                         {Filter::edges, 1, 0, 1, 0},
                         {Filter::emboss, 0.05, 0.85, 0.6, 0.85},
                         {Filter::darken, 0.4, 0, 0, 0.4}}) {
    Object shown = picture(half).at(20, 20).filter(filter, strength);
    look();
    SCOPED_TRACE(int(filter));
    expectAt(2, 20, grey(dark), "the dark side");
    expectAt(19, 20, grey(edge), "the edge");
    expectAt(37, 20, grey(light), "the light side");
    shown.filter(Filter::darken, 0.5);
    look();
    expectAt(37, 20, grey(light / 2), "with a second filter");
    shown.filter(Filter::none);
    look();
    expectAt(37, 20, white, "with none");
    shown.remove();
  }
}

TEST_F(Draw, OutlinesAreAsThickInSharperPictures) {
  constexpr int size = 80;
  Pixels dot{size, size, std::vector<std::uint32_t>(size * size, 0xff000000)};
  // The dot has 2 x 2 pixels. In a picture at twice the resolution ("@2x"), it is one unit wide.
  for (int i : {0, 1, size, size + 1}) dot.rgba[40 * size + 40 + i] = 0xffffffff;
  ASSERT_TRUE(writeFile(documents / "dot@2x.png", pngOf(dot)));
  dot = {size / 2, size / 2, std::vector<std::uint32_t>(size * size / 4, 0xff000000)};
  ASSERT_TRUE(writeFile(documents / "dot.png", pngOf(dot)));
  picture(documents / "dot.png").at(40, 40).scale(2).filter(Filter::edges, 1);
  look();
  expectAt(38, 40, white, "beside the dot");
  expectAt(38, 36, black, "two units above it");
}

}  // namespace
