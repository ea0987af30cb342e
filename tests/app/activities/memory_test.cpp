#include "tests/app/activities/game.h"

using namespace engine;

namespace {

struct Memory : Game {
  Memory() : Game(R"(<effect effectName="MemoryGame" objects1="one;two;three;" objects2="1;2;3;"/>)") {}
  void open(const std::string& word, Ms wait = 250ms) {
    auto tile = find(word);
    touch(tile.x, tile.y);
    advance(wait);
  }
  bool isOpen(const std::string& word) { return !find(word).covered; }
};

TEST(MemoryGame, PairsStayOpenAndOthersClose) {
  Memory game;
  game.open("one", 100ms);
  game.open("two");  // ignored: the first tile is still opening
  EXPECT_TRUE(game.isOpen("one") && !game.isOpen("two"));
  game.open("2");
  game.open("3", 50ms);  // ignored while a wrong pair is shown
  EXPECT_TRUE(game.isOpen("2") && !game.isOpen("3"));
  game.advance(500ms);
  EXPECT_FALSE(game.isOpen("one") || game.isOpen("2"));
  for (auto word : {"one", "1", "2", "two", "three", "3"}) game.open(word);
  EXPECT_TRUE(game.isOpen("one") && game.isOpen("3"));
  EXPECT_TRUE(game.shows("You have completed the puzzle in 8 trials"));
  EXPECT_TRUE(game.shows("creator/star1.png"));
}

TEST(MemoryGame, OpensATileOnceForTwoFingers) {
  Memory game;
  auto tile = game.find("one");
  for (int finger : {1, 2}) game.finger(finger, Phase::began, tile.x, tile.y);
  for (int finger : {1, 2}) {
    game.finger(finger, Phase::ended, tile.x, tile.y);
    game.advance(250ms);
  }
  EXPECT_TRUE(game.shows("Number of trials : 1") && !game.printed("Right Tiles"));
}

TEST(MemoryGame, CoversLongWords) {
  Game game(R"(<effect effectName="MemoryGame" objects1="hippopotamus;2;3;4;5;6;"
                 objects2="in the river, where he can swim;2;3;4;5;6;"/>)");
  for (auto words : {"hippopotamus", "in the river, where he can swim"}) {
    const Box box = game.find(words).bounds;
    EXPECT_LT(std::max(box.width(), box.height()), 142) << words;
  }
}

TEST(MemoryGame, RecognizesTheFewestPossibleTrials) {
  Memory game;
  EXPECT_GT(game.find("Number of trials : 0").bounds.left, game.find("Reader/assets/solve.png").bounds.right);
  for (auto word : {"one", "1", "2", "two", "three", "3"}) game.open(word);
  EXPECT_TRUE(game.shows("Hurray completed the puzzle in 6 trials - least possible trials"));
}

TEST(MemoryGame, ShowsAllWhenAsked) {
  Memory game;
  game.open("one");
  game.open("2", 300ms);  // a wrong pair, so both tiles would soon be covered again
  game.touch("Reader/assets/solve.png");
  game.advance(1s);
  for (auto word : {"one", "1", "2", "two", "three", "3"}) EXPECT_TRUE(game.isOpen(word)) << word;
  EXPECT_FALSE(game.shows("creator/star1.png"));
}

TEST(MemoryGame, IgnoresACancelledTouch) {
  Memory game;
  const auto solve = game.find("Reader/assets/solve.png").bounds;
  game.finger(1, Phase::began, (solve.left + solve.right) / 2, (solve.top + solve.bottom) / 2);
  game.run([] { cancelTouches(); });
  game.advance(1s);
  EXPECT_FALSE(game.isOpen("one"));
}

}  // namespace
