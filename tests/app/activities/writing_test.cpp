#include "tests/app/activities/game.h"

using namespace engine;

namespace {

const std::string slate = R"(<effect effectName="Trace" drawType="capital" pngName="res/A" pngText="A, apple"
                             spellSndName="res/A.mp3"/>)";

TEST(Trace, DrawsForEachFingerAlone) {
  Game game(slate);
  const unsigned paper = game.colourAt(150, 342);
  game.touch(150, 200);
  EXPECT_EQ(game.colourAt(150, 200), paper) << "a tap leaves no mark";

  // Two fingers go up at the two edges of the slate.
  for (int finger : {1, 2}) game.finger(finger, Phase::began, finger == 1 ? 150 : 580, 500);
  for (double y : {400., 300., 200.})
    for (int finger : {1, 2}) game.finger(finger, Phase::moved, finger == 1 ? 150 : 580, y);
  for (int finger : {1, 2}) game.finger(finger, Phase::ended, finger == 1 ? 150 : 580, 200);
  game.pass(20ms);
  const unsigned ink = game.colourAt(150, 342);
  EXPECT_NE(ink, paper);
  EXPECT_EQ(game.colourAt(580, 342), ink);
  EXPECT_EQ(game.colourAt(210, 450), paper) << "no line from one to the other";

  // One that slides in from beside the slate begins where it comes in.
  game.drag({{150, 660}, {210, 640}, {210, 600}, {210, 540}});
  EXPECT_EQ(game.colourAt(175, 600), game.colourAt(500, 600));

  game.touch("Reader/sketch_kit/eraser.png");
  game.pass(20ms);
  EXPECT_EQ(game.colourAt(150, 342), paper);
}

TEST(Trace, SaysTheWordAndSaysItAgain) {
  Game game(slate);
  game.pass(950ms);
  EXPECT_EQ(game.sounds(), Texts{});
  game.pass(100ms);
  EXPECT_EQ(game.sounds(), Texts{"A.mp3"});
  game.touch("Reader/sketch_kit/big/A_pic.png");
  EXPECT_EQ(game.sounds(), (Texts{"A.mp3", "A.mp3"}));
}

}  // namespace
