// Word games with letter tiles.
#include "tests/app/activities/game.h"

using namespace engine;

namespace {

struct Tiles : Game {
  Tiles(const std::string& board, const std::string& words)
      : Game(R"(<effect effectName="Scrabble" quesText="Make words!" board=")" + board + R"(" wordlist=")" +
             words + R"("/>)") {}
  void lay(const std::string& word) {
    for (char letter : word)
      for (auto& object : findAll(std::string(1, letter)))
        if (object.bounds.top > 500) {
          touch((object.bounds.left + object.bounds.right) / 2, 564);
          advance(600ms);
          break;
        }
  }
  void enter(const std::string& word) {
    lay(word);
    touch("Enter");
    advance(1s);
  }
  Texts row(int number) {  // the visible letters of an answer
    Texts letters;
    for (auto& object : findAll())
      if (object.onScreen && object.content.size() == 1 && object.y == 80 + 90 * number)
        letters.push_back(object.content);
    return letters;
  }
};

TEST(Scrabble, ShowsTheWordsThatAreFound) {
  Tiles game("c;a;t;", "cat;at;act;");
  game.enter("at");
  EXPECT_EQ(game.row(2), (Texts{"a", "t"})) << "the rows are in alphabetical order";
  EXPECT_TRUE(game.shows("Score: 1") && game.shows("Great Job! \"at\" is the correct word."));
  game.enter("at");
  EXPECT_TRUE(game.shows("You have already identified this word - \"at\". Please try another word ..."));
  game.enter("ta");
  EXPECT_TRUE(game.shows("Sorry ! The word \"ta\" is not in the word list. Please try another word ..."));
  game.advance(5s);
  EXPECT_FALSE(game.shows("Sorry ! The word \"ta\" is not in the word list. Please try another word ..."));
  game.lay("ca");
  game.touch("Clear");
  game.advance(1s);
  game.enter("cat");
  game.enter("act");
  EXPECT_TRUE(game.shows("Score: 3") && game.shows("creator/star1.png"));
}

TEST(Scrabble, EndsWhenTheAnswersAreShown) {
  Tiles game("c;a;t;", "cat;at;");
  game.enter("at");
  game.touch("Reader/assets/solve.png");
  EXPECT_EQ(game.row(2), (Texts{"c", "a", "t"}));
  EXPECT_NE(game.colourAt(90, 170), game.colourAt(90, 260))
      << "words that were not found differ not only by their red letters";
  game.enter("cat");
  EXPECT_TRUE(game.shows("Score: 1"));
}

TEST(Scrabble, TakesAtMostSixLetters) {
  EXPECT_EQ(Tiles("a;b;c;d;e;f;g", "bed").findAll().size(), 0u);
  EXPECT_TRUE(Tiles("a;b;c;d;e;fg", "bed").shows("Total Words: 1"));
}

TEST(Scrabble, KeepsALetterAndItsVowelTogether) {
  Tiles game("ब;ता;कि", "किताब");
  EXPECT_EQ(game.findAll("कि").size(), 2u) << "one on its tile, and one in the word's row";
}

struct Search : Game {
  explicit Search(const std::string& words)
      : Game(R"(<effect effectName="CrossWord" board="c;a;t;s;o;x;x;u;w;x; ;n;b;e;d;x" wordlist=")" + words +
             R"("/>)") {}
  void spell(const std::vector<std::pair<int, int>>& path) {  // columns and rows, from 0
    std::vector<std::pair<double, double>> points;
    for (auto [column, row] : path) points.push_back({362 + 100 * column, 267 + 100 * row});
    drag(points, 100ms * double(path.size()));
  }
};

TEST(CrossWord, FindsWordsAlongThePathOfAFinger) {
  Search game("cat;sun;cow;");
  game.spell({{0, 0}, {1, 0}, {2, 0}});
  game.advance(300ms);
  EXPECT_TRUE(game.shows("Score: 1"));
  game.spell({{0, 0}, {1, 0}, {2, 0}});
  game.advance(100ms);
  EXPECT_TRUE(game.shows("Score: 1")) << "the word was found before";
  game.spell({{1, 1}, {1, 2}});                  // not a word; the next path starts at once
  game.spell({{3, 0}, {3, 1}, {3, 2}, {2, 2}});  // there is no tile at the last position
  game.advance(300ms);
  EXPECT_TRUE(game.shows("Score: 2"));

  game.touch("Reader/assets/solve.png");
  EXPECT_TRUE(game.shows("cow"));
  const auto whole = game.findAll("rounded rectangle").size();
  game.finger(2, Phase::began, 562, 567);  // another hand rests on the board
  EXPECT_FALSE(game.shows("cow"));
  EXPECT_LT(game.findAll("rounded rectangle").size(), whole) << "the sheet behind the words was not removed";
  game.spell({{0, 0}, {0, 1}, {0, 2}});
  game.finger(2, Phase::ended, 562, 567);
  game.advance(300ms);
  EXPECT_TRUE(game.shows("Score: 3") && game.shows("creator/star1.png"));
}

TEST(CrossWord, NeedsSixteenLetters) {
  Game game(R"(<effect effectName="CrossWord" board="a;b;c" wordlist="abc"/>)");
  EXPECT_EQ(game.findAll().size(), game.emptyPageObjects);
  EXPECT_TRUE(game.printed("16 entry"));
}

}  // namespace
