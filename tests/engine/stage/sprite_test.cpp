#include "engine/stage/sprite.h"

#include "tests/engine/stage/scene.h"

using namespace engine;

namespace {

class Sprites : public Scene {
 protected:
  // The sheet has 3 x 2 frames of 10 x 10 pixels, in greys from 0.1 to 0.6.
  Sprites() {
    Pixels sheet{32, 20, {}};
    for (int y = 0; y < 20; ++y)
      for (int x = 0; x < 32; ++x) {
        std::uint32_t level = x < 30 ? std::uint32_t((x / 10 + y / 10 * 3 + 1) * 25.5) : 0;
        sheet.rgba.push_back(0xff000000 | level * 0x010101);
      }
    EXPECT_TRUE(writeFile(file, pngOf(sheet)));
  }
  void expectShows(int frame, const char* when) {
    look();
    expectAt(55, 55, grey(frame / 10.0), when);
  }
  Path file = documents / "sheet.png";
};

TEST_F(Sprites, PlayTheirFramesInTimeAndEnd) {
  Sprite ball = sprite(file, 10, 10, 5).at(55, 55);
  std::vector<Ms> ends;
  ball.onEnd([&, ball] {
    ends.push_back(now());
    if (ends.size() == 1) ball.play({.frames = {4, 2}, .time = 200ms, .runs = 1});
  });
  Ms begun = now();
  expectShows(1, "at first");
  ball.play({.time = 500ms, .runs = 2});
  advance(50ms);
  for (int frame : {2, 3, 4, 5, 1, 2, 3, 4, 5}) {
    advance(100ms);
    EXPECT_EQ(ball.frame(), frame);
    expectShows(frame, "in its time");
  }
  advance(100ms);
  EXPECT_EQ(ball.frame(), 4) << "the end has started another sequence";
  advance(1s);
  ASSERT_EQ(ends.size(), 2u);
  EXPECT_NEAR((ends[0] - begun) / 1ms, 1000, 0.01);
  EXPECT_NEAR((ends[1] - begun) / 1ms, 1200, 0.01);
  EXPECT_EQ(ball.frame(), 2) << "it rests on its last frame";
  EXPECT_EQ(timeUntilDue(), std::nullopt);

  ball.play();
  advance(5s);
  EXPECT_TRUE(ball.playing()) << "without end";
  ball.remove();
  EXPECT_EQ(timeUntilDue(), std::nullopt);
}

TEST_F(Sprites, KeepTheirEdgesWhenStretched) {
  Sprite ball = sprite(file, 10, 10).at(55, 55).scale(4);
  ball.frame(2);
  look();
  for (double x : {36.0, 55.0, 74.0}) expectAt(x, 55, grey(0.2), "without the colour of the next frame");
  ball.scale(1).at(60.5, 55);
  look();
  for (double x : {56.0, 60.0, 64.0}) expectAt(x, 55, grey(0.2), "also between two pixels");

  Sprite missing = sprite(documents / "none.png", 10, 10);
  EXPECT_FALSE(missing.loaded());
  bool ended = false;
  missing.onEnd([&] { ended = true; }).play({.time = 100ms, .runs = 1});
  advance(200ms);
  EXPECT_TRUE(ended) << "also without a sheet";
}

}  // namespace
