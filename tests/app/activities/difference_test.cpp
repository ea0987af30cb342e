/*
 * Tests the game of finding differences between two scenes, and the tool with which authors mark
 * them. Most tests share one effect with two differences, started alone or inside a book, and
 * check the marks, texts and sounds that follow touches. The last test feeds the tool's output
 * back into the game.
 */
#include "tests/app/activities/game.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

// The places (100, 200) and (600, 210) belong together, as do (300, 400) and (800, 410). Each is
// the middle of a square of 60.
std::string differences(const std::string& effectName, const std::string& picture) {
  return "<effect effectType=\"page\" effectName=\"" + effectName + "\" pngName=\"" + picture +
         R"("><spotCoord origX="100" origY="200" diffX="600"
         diffY="210" w="60" h="60" isAlreadyFound="false"/><spotCoord origX="300" origY="400" diffX="800" diffY="410" w="60" h="60"
         isAlreadyFound="false"/></effect>)";
}
const Package scenes{{"effects/scenes.png", dot()}};

struct Spot : Game {
  Spot() : Game(differences("SpotTheDifference", "scenes"), scenes) {}
  // A found difference has two ticks, one in each scene.
  int ticks() {
    advance(20ms);
    return int(findAll("Reader/assets/right.png").size());
  }
};

TEST(SpotTheDifference, MarksWhatIsFoundInBothScenes) {
  Spot game;
  // The finger touches a difference, slides off, and is lifted elsewhere. The touch counts all the same.
  game.drag({{110, 190}, {400, 300}});
  EXPECT_EQ(game.ticks(), 2);
  EXPECT_EQ(game.find("Reader/assets/right.png").x, 600);
  // The partner of a found place counts as found too.
  game.touch(600, 210);
  EXPECT_TRUE(game.shows("Objects Remaining: 1") && game.printed("Already Identified this object"));

  game.drag({{500, 300}, {450, 320}});
  EXPECT_EQ(game.sounds(), Texts{"wrong.wav"});
  EXPECT_EQ(game.find("Reader/assets/wrong.png").x, 450) << "where the finger was lifted";
  // This second cross is still there after 1.4 s and gone after 1.6 s.
  game.touch(520, 500);
  game.advance(1400ms);
  EXPECT_EQ(game.find("Reader/assets/wrong.png").x, 520) << "the first cross was removed";
  game.advance(200ms);
  EXPECT_FALSE(game.shows("Reader/assets/wrong.png"));

  game.touch(800, 410);
  game.advance(300ms);
  EXPECT_TRUE(game.shows("Hurray completed the puzzle") && game.shows("creator/star1.png"));
  game.touch(520, 500);
  EXPECT_EQ(game.sounds(), Texts{});
  game.start(differences("SpotTheDifference", "scenes"));
  EXPECT_TRUE(game.shows("Objects Remaining: 2"));
}

TEST(SpotTheDifference, ShowsAllWhenAsked) {
  Spot game;
  game.touch(100, 200);
  // Solving adds the two ticks of the second difference, but that one doesn't count as found by
  // the child: it still remains, and there is no star.
  game.touch("Reader/assets/solve.png");
  EXPECT_EQ(game.ticks(), 4);
  game.touch(300, 400);
  EXPECT_EQ(game.ticks(), 4);
  EXPECT_TRUE(game.shows("Objects Remaining: 1") && !game.shows("creator/star1.png"));
}

TEST(SpotTheDifference, DoesNotCoverTheArrowsOfTheReader) {
  Reading app({{"coordinates.xml", oneSquareFrame},
               {"effects/scenes.png", dot()},
               {"output.xml", "<b><p><f><s><sound>" + differences("SpotTheDifference", "scenes") +
                                  "</sound></s></f></p></b>"}});
  app.openFrame();
  app.advance(500ms);
  ASSERT_TRUE(app.shows("Objects Remaining: 2"));
  // The touch must reach the arrow, and not count as a wrong place in the game.
  app.touch("prev");
  EXPECT_EQ(app.page(), "closed") << "back at the cover";
  EXPECT_FALSE(app.shows("Reader/assets/wrong.png"));
}

TEST(SpotTheDifference, AcceptsTheOutputOfTheAuthorsTool) {
  Game game(differences("SpotTheDifferenceCoordinate", "scenes.png"), scenes);
  // Two touches mark the same difference in both scenes. The third touch has no partner, so it isn't written.
  for (auto [x, y] : {std::pair{100, 200}, {600, 210}, {300, 400}}) game.touch(x, y);
  game.stop();
  // A second stop must not write the effect again.
  game.stop();
  const std::string written = game.read("documents/CoOrdinateAxis.xml");
  EXPECT_EQ(written,
            "<effect effectType=\"page\" effectName=\"SpotTheDifference\" pngName=\"scenes.png\">\n"
            "\t<spotCoord origX=\"100\" origY=\"200\" diffX=\"600\" diffY=\"210\" w=\"60\" h=\"60\" "
            "isAlreadyFound=\"false\"/>\n"
            "</effect>\n\n");
  // The tool keeps the ending in `pngName`, so the game has to accept names with and without it.
  game.start(written);
  EXPECT_TRUE(game.shows("Objects Remaining: 1") && game.shows("Tales/effects/scenes.png"));
}

}  // namespace
