// Pictures to colour, to reveal and to put together.
#include "engine/engine.h"
#include "tests/app/activities/game.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

// Red on the left, green on the right.
Bytes halves(int width, int height) {
  Pixels pixels{width, height, {}};
  for (int i = 0; i < width * height; ++i)
    pixels.rgba.push_back(i % width < width / 2 ? 0xff0000ff : 0xff00ff00);
  return pngOf(pixels);
}
// A square picture: a black border, 20 pixels wide, around a transparent middle.
Bytes window(int side) {
  Pixels pixels{side, side, {}};
  for (int i = 0; i < side * side; ++i) {
    const int x = i % side, y = i / side;
    pixels.rgba.push_back(std::min({x, y, side - 1 - x, side - 1 - y}) < 20 ? 0xff000000 : 0);
  }
  return pngOf(pixels);
}
constexpr unsigned red = 0xff0000, green = 0x00ff00, black = 0, white = 0xffffff;

struct Colouring : Game {
  Colouring()
      : Game(R"(<effect effectName="Paint" pngName="window.png"/>)", {{"effects/window.png", window(200)}}) {}
};

TEST(Painting, StaysBeneathTheLines) {
  Colouring game;
  game.touch(512, 372);
  EXPECT_EQ(game.colourAt(512, 372), white) << "a tap leaves no mark";
  game.drag({{350, 372}, {650, 372}});
  game.advance(20ms);
  const unsigned paint = game.colourAt(512, 372);
  EXPECT_NE(paint, white);
  EXPECT_EQ(game.colourAt(420, 372), black);
  game.touch("Reader/sketch_kit/eraser.png");
  game.drag({{480, 372}, {540, 372}});
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(512, 372), white);
  game.touch("Reader/sketch_kit/clear_button.png");
  game.drag({{480, 372}, {540, 372}});
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(512, 372), paint);
  EXPECT_EQ(game.colourAt(640, 372), white);
}

TEST(Painting, KeepsTheNewestTwoPaintings) {
  Colouring game;
  const std::string work = "temporary/paintWork";
  auto paintALot = [&] {
    game.finger(1, Phase::began, 200, 372);
    for (int i = 0; i < 1001; ++i) game.finger(1, Phase::moved, 200 + i % 600, 372 + i % 2 * 20);
    EXPECT_FALSE(game.printed("#line1 = 2002"));
    game.finger(1, Phase::ended, 800, 372);
    game.advance(100ms);
  };
  for (int i = 0; i < 3; ++i) paintALot();
  EXPECT_TRUE(!game.has(work + "1.png") && game.has(work + "2.png") && game.has(work + "3.png"));
  EXPECT_NE(game.colourAt(512, 380), white) << "the painting must stay visible";
  EXPECT_EQ(game.colourAt(420, 372), black);
  game.stop();
  game.start(R"(<effect effectName="Paint" pngName="window.png"/>)");
  paintALot();
  EXPECT_TRUE(!game.has(work + "2.png") && game.has(work + "4.png"));
}

TEST(MagicPaint, ShowsThePictureWhereItIsRubbed) {
  Game game(R"(<effect effectName="MagicPaint" pngName="halves.png"/>)",
            {{"effects/halves.png", halves(300, 180)}});
  const std::string hand = "Reader/sketch_kit/LearnWords/cursor.png";
  EXPECT_NE(game.colourAt(300, 372), red);
  game.advance(2100ms);
  EXPECT_TRUE(game.shows(hand));
  game.drag({{300, 300}, {300, 440}});
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(300, 372), red);
  EXPECT_NE(game.colourAt(700, 372), green);
  EXPECT_FALSE(game.shows(hand));
}

TEST(MagicPaint, IsRubbedByAFingerThatSlidesIn) {
  Reading app({{"coordinates.xml", oneSquareFrame},
               {"effects/halves.png", halves(300, 180)},
               {"output.xml",
                R"(<b><p><f><s><sound><effect effectName="MagicPaint" effectType="page" pngName="halves.png"/>
                   </sound></s></f></p></b>)"}});
  app.openFrame();
  app.advance(2500ms);
  const std::string hand = "Reader/sketch_kit/LearnWords/cursor.png";
  ASSERT_TRUE(app.shows(hand));
  app.drag({{512, 100}, {512, 400}});
  EXPECT_FALSE(app.shows(hand));
}

struct Jigsaw : Game {
  explicit Jigsaw(const std::string& pieces = "4")
      : Game(R"(<effect effectName="Puzzle" pngName="halves.png" frameNum=")" + pieces + R"("/>)",
             {{"effects/halves.png", halves(1500, 600)}}) {
    advance(5500ms);
  }
  void movePiece(int piece, double x, double y) {
    auto object = find("part" + std::to_string(piece));
    // The finger grabs the piece near its upper left corner, where no other piece covers it.
    const double across = object.bounds.left + 5, down = object.bounds.top + 5;
    drag({{across, down}, {x + across - object.x, y + down - object.y}});
    advance(20ms);
  }
};

TEST(Puzzle, PiecesSnapIntoTheirOwnPlaces) {
  Jigsaw game;  // the finished picture is 750 x 300, around (512, 372)
  EXPECT_EQ(game.find("part1").width, 375);
  game.movePiece(1, 700, 300);
  EXPECT_EQ(game.find("part1").x, 700) << "it must not snap into another piece's position";
  game.movePiece(1, 324.5 + 187, 297 - 75);
  EXPECT_EQ(game.find("part1").x, 324.5);
  EXPECT_EQ(game.find("part1").y, 297);

  game.finger(1, Phase::began, 200, 297);
  EXPECT_GT(game.find("part1").order, game.find("part2").order) << "the dragged piece is on top";
  game.finger(1, Phase::ended, 200, 297);

  game.movePiece(3, 900, 600);  // out of the way
  const Box second = game.find("part2").bounds;
  game.finger(1, Phase::began, second.left + 5, second.top + 5);
  EXPECT_TRUE(game.shows("part1") && !game.shows("part3"));
  game.finger(1, Phase::moved, 5000, -5000);
  EXPECT_EQ(game.find("part2").bounds.left, 924) << "a part of it stays on the screen";
  EXPECT_EQ(game.find("part2").bounds.bottom, 100);
  game.finger(1, Phase::moved, 517, 227);
  game.finger(1, Phase::ended, 517, 227);
  game.movePiece(3, 324.5, 447);
  EXPECT_FALSE(game.plays("clapping.mp3"));
  game.movePiece(4, 699.5, 447);
  EXPECT_TRUE(game.plays("clapping.mp3"));
  game.advance(3s);
  EXPECT_EQ(game.colourAt(200, 372), red);
  EXPECT_EQ(game.colourAt(800, 372), green);
}

TEST(Puzzle, KeepsAPlacedPieceThatTheOtherHandTouches) {
  Jigsaw game;
  game.movePiece(1, 324.5, 297);
  const Box held = game.find("part4").bounds;
  game.finger(1, Phase::began, held.left + 200, held.top + 100);
  game.touch(200, 297);  // on the placed piece
  EXPECT_TRUE(game.shows("part1"));
}

TEST(Puzzle, HasFourEightOrSixteenPieces) {
  for (auto [frameNum, pieces] : {std::pair{"8", 8}, {"16", 16}, {"12", 4}, {"0", 0}}) {
    Jigsaw game(frameNum);
    int shown = 0;
    for (int i = 1; i <= 16; ++i) shown += game.shows("part" + std::to_string(i));
    EXPECT_EQ(shown, pieces);
  }
}

TEST(Puzzle, TellsOfAFullDisk) {
  Jigsaw game;
  game.stop();
  game.start(R"(<effect effectName="Puzzle" pngName="halves.png"/>)");
  game.failDiskOperation(3);
  game.advance(1s);
  EXPECT_EQ(game.toasts().size(), 1u);
  EXPECT_EQ(game.colourAt(200, 372), red);
  game.stop();
}

}  // namespace
