// The child can turn the page at any moment of a game. Then the game has to end, with its sounds and
// pictures.
#include <array>
#include <random>

#include "tests/app/activities/game.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

struct Played {
  const char* effect;
  Texts touched;  // in this order, each as soon as it is visible
};
const std::string kit = "Reader/sketch_kit/";
const std::string letters = kit + "LearnAlphabetBig/options/";
const Played games[] = {
    {R"(<effect effectName="Trace" drawType="capital" pngName="res/A" spellSndName="res/A.mp3"/>)",
     {kit + "eraser.png", kit + "big/A_pic.png"}},
    {R"(<effect effectName="MemoryGame" objects1="1;2;3;" objects2="1;2;3;"/>)", {"1", "2", "3"}},
    {R"(<effect effectName="spellGamePlay" pngName="res/ant" path="LearnWords" spellSndName="res/ant.mp3"/>)",
     {letters + "a.png", letters + "n.png", letters + "t.png"}},
    {R"(<effect effectName="SpellTest" pngName="res/a;n;t" wrongPng="x" level="last2"/>)",
     {letters + "x.png", letters + "t.png"}},
    {R"(<effect effectName="TraceFullPage" drawType="object" pngName="res/fish" spellSndName="res/fish.mp3" frameW="700" frameH="500"/>)",
     {kit + "eraser.png"}},
    {R"(<effect effectName="TraceTest" pngName="res/big/I.png" mask="res/big/I_mask.png" pic="res/big/I_pic.png"/>)",
     {}},
    {R"(<effect effectName="ConnectTheDots" pngName="dot.png"><coordinates x="370" y="342"/><coordinates x="372" y="342"/></effect>)",
     {}},
    {R"(<effect effectName="Identify" path="LearnColors/" pngName="res/red" spellSndName="res/red.mp3"><a pngName="res/blue"/></effect>)",
     {kit + "LearnColors/options/blue.png", kit + "LearnColors/ques/red.png"}},
    {R"(<effect effectName="Scrabble" board="c;a;t;" wordlist="cat;at;"/>)",
     {"a", "t", "Enter", "c", "Clear"}},
    {R"(<effect effectName="CrossWord" board="a;a;a;a;a;a;a;a;a;a;a;a;a;a;a;a;" wordlist="a;aa;"/>)",
     {"Reader/assets/solve.png"}},
    {R"(<effect effectName="SpotTheDifference" pngName="dot"><spotCoord origX="100" origY="200" diffX="600" diffY="210" w="60" h="60"
        isAlreadyFound="false"/></effect>)",
     {"Reader/assets/solve.png"}},
    {R"(<effect effectName="Paint" pngName="dot.png"/>)", {kit + "eraser.png", kit + "clear_button.png"}},
    {R"(<effect effectName="MagicPaint" pngName="dot.png"/>)", {}},
    {R"(<effect effectName="Puzzle" pngName="dot.png"/>)", {"part1", "part2", "part3", "part4"}},
    {R"(<effect effectName="Counting" pngName="res/1.png"/>)", {kit + "LearnCounting/1.png"}},
};

TEST(Activities, LeaveNothingBehind) {
  for (auto& [effect, touched] : games) {
    Game game(effect, {{"effects/dot.png", dot()}});
    for (Ms time : {0ms, 300ms, 1100ms, 4000ms, 5500ms, 9000ms}) {
      std::size_t next = 0;
      for (Ms passed{0}; passed < time; passed += 100ms) {
        game.advance(100ms);
        if (next < touched.size() && game.shows(touched[next]))
          game.touch(game.find(touched[next]).x, game.find(touched[next]).y), ++next;
      }
      game.finger(7, Phase::began, 370, 342);  // a finger that stays down
      game.stop();
      EXPECT_EQ(game.sounds(), Texts{}) << effect << " left after " << time.count();
      game.stop();
      game.finger(7, Phase::moved, 400, 342);
      game.finger(7, Phase::ended, 400, 342);
      for (int i = 0; i < 40; ++i) {
        game.advance(200ms);
        EXPECT_EQ(game.sounds(), Texts{}) << effect << " left after " << time.count();
      }
      // The stars that reward the child have all fallen by now. Some of them still exist, but they are
      // invisible, so they don't count here.
      std::size_t left = 0;
      for (auto& object : game.findAll())
        left += object.content.find("star") == std::string::npos || object.onScreen;
      EXPECT_EQ(left, game.emptyPageObjects) << effect << " left after " << time.count();
      game.start(effect);
    }
  }
}

TEST(Activities, WithstandRandomTouchesOfSeveralFingers) {
  std::mt19937 generator(4);
  auto randomInt = [&](int from, int to) { return std::uniform_int_distribution(from, to)(generator); };
  for (auto& [effect, _] : games) {
    Game game(effect, {{"effects/dot.png", dot()}});
    for (int i = 0; i < 150; ++i) {
      const auto phase = std::array{Phase::began, Phase::moved, Phase::moved, Phase::ended,
                                    Phase::cancelled}[randomInt(0, 4)];
      auto all = game.findAll();
      // Half of the touches aim at a random object, unless it is off the screen.
      const ObjectSnapshot object = all.empty() ? ObjectSnapshot() : all[randomInt(0, int(all.size()) - 1)];
      const bool aims = randomInt(0, 1) && object.onScreen;
      game.finger(randomInt(1, 3), phase,
                  aims ? object.bounds.left + object.bounds.width() / 2 : randomInt(-20, 1040),
                  aims ? object.bounds.top + object.bounds.height() / 2 : randomInt(-20, 700));
      if (randomInt(0, 2) == 0) game.advance(Ms(randomInt(10, 900)));
      if (randomInt(0, 70) == 0) game.start(effect);
    }
    game.stop();
    EXPECT_EQ(game.sounds(), Texts{}) << effect;
  }
}

TEST(Activities, StartOnlyWithValidAttributes) {
  Game game(R"(<effect effectName="Trace" drawType="capital"/>)");
  EXPECT_EQ(game.findAll().size(), game.emptyPageObjects);
  EXPECT_TRUE(game.printed("pngName"));
  game.start(R"(<effect effectName="MemoryGame" objects1="1;2;3;" objects2="1;2;"/>)");
  game.start(R"(<effect effectName="spellGamePlay" pngName="res/Ärger"/>)");
  EXPECT_EQ(game.findAll().size(), game.emptyPageObjects);
}

TEST(Activities, IgnoreFurtherTapsAfterTheOneThatOpenedThem) {
  Reading app({{"coordinates.xml", oneSquareFrame},
               {"output.xml",
                R"(<b><p><f><s><sound><effect effectName="MemoryGame" effectType="page" objects1="1;2;3;"
                                 objects2="1;2;3;"/></sound></s></f></p></b>)"}});
  app.openFrame(512, 650);
  app.touch(512, 650);  // on the button that shows the solution
  app.advance(500ms);
  EXPECT_TRUE(app.find("1").covered);
}

TEST(Activities, ContinueWhenAToolOfTheReaderIsUsed) {
  Reading app({{"coordinates.xml", oneSquareFrame},
               {"output.xml",
                R"(<b><p><f><s><sound><effect effectName="MemoryGame" effectType="page" objects1="1;2;3;"
                                 objects2="1;2;3;"/></sound></s></f></p></b>)"}});
  app.openFrame();
  app.advance(500ms);
  auto tile = app.find("1");
  app.touch(tile.x, tile.y);
  app.advance(500ms);
  for (auto tool : {"drawBtn", "myVoice"}) {
    app.touch(tool);
    app.advance(700ms);
  }
  EXPECT_TRUE(app.shows("Number of trials : 1"));
  app.drag({{100, 600}, {300, 600}});
  app.drag({{20, 600}, {20, 300}});
  EXPECT_EQ(app.page(), "Page:1") << "a touch beside the game must not turn the page";
}

}  // namespace
