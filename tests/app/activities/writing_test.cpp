#include "tests/app/activities/game.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

const std::string slate = R"(<effect effectName="Trace" drawType="capital" pngName="res/A" pngText="A, apple"
                             spellSndName="res/A.mp3"/>)";

TEST(Trace, DrawsASeparateLineForEachFinger) {
  Game game(slate);
  const unsigned paper = game.colourAt(150, 342);
  game.touch(150, 200);
  EXPECT_EQ(game.colourAt(150, 200), paper) << "a tap leaves no mark";

  // Two fingers move up, on the left and on the right of the slate.
  for (int finger : {1, 2}) game.finger(finger, Phase::began, finger == 1 ? 150 : 580, 500);
  for (double y : {400., 300., 200.})
    for (int finger : {1, 2}) game.finger(finger, Phase::moved, finger == 1 ? 150 : 580, y);
  for (int finger : {1, 2}) game.finger(finger, Phase::ended, finger == 1 ? 150 : 580, 200);
  game.advance(20ms);
  const unsigned ink = game.colourAt(150, 342);
  EXPECT_NE(ink, paper);
  EXPECT_EQ(game.colourAt(580, 342), ink);
  EXPECT_EQ(game.colourAt(210, 450), paper) << "no line between the two fingers";

  // The line of a finger that slides in from outside starts at the edge of the slate.
  game.drag({{150, 660}, {210, 640}, {210, 600}, {210, 540}});
  EXPECT_EQ(game.colourAt(175, 600), game.colourAt(500, 600));

  game.touch("Reader/sketch_kit/eraser.png");
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(150, 342), paper);
}

TEST(Trace, WritesInTheChosenColour) {
  Game game(slate);
  const std::string button = "Reader/sketch_kit/color.png";
  game.touch(button);
  game.advance(1s);
  game.drag({{500, 400}, {500, 520}});  // drags the colour picker's cursor to black
  game.touch("Reader/sketch_kit/ok_button.png");
  game.advance(1s);
  game.drag({{150, 300}, {150, 400}});
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(150, 350), 0u);

  // The page is turned while the colour picker is open.
  game.touch(button);
  game.advance(1s);
  game.stop();
  game.touch("Reader/sketch_kit/ok_button.png");
  game.advance(1s);
  EXPECT_EQ(game.findAll().size(), game.emptyPageObjects);
}

TEST(Trace, SaysTheWordAndSaysItAgain) {
  Game game(slate);
  game.advance(950ms);
  EXPECT_EQ(game.sounds(), Texts{});
  game.advance(100ms);
  EXPECT_EQ(game.sounds(), Texts{"A.mp3"});
  game.touch("Reader/sketch_kit/big/A_pic.png");
  EXPECT_EQ(game.sounds(), (Texts{"A.mp3", "A.mp3"}));
}

TEST(Trace, TurnsNoPageWhenTheFingerSlipsOffTheSlate) {
  std::string effect = slate;
  effect.insert(effect.find("drawType"), "effectType=\"page\" ");
  Reading app({{"coordinates.xml", oneSquareFrame},
               {"output.xml", "<b><p><f><s><sound>" + effect + "</sound></s></f></p></b>"}});
  app.openFrame();
  app.advance(500ms);
  app.drag({{20, 600}, {200, 600}});  // slides in from beside the slate
  app.drag({{84, 500}, {45, 500}});
  EXPECT_EQ(app.page(), "Page:1");
}

TEST(TraceFullPage, PaintsWithTheGivenOpacity) {
  Game game(
      R"(<effect effectName="TraceFullPage" drawType="object" pngName="res/fish" frameW="600" frameH="600"
                startAlpha="0.5" spellSndName="sound/nil.mp3"/>)");
  const unsigned paper = game.colourAt(700, 400);
  game.drag({{700, 200}, {700, 600}});
  game.advance(2s);
  const unsigned once = game.colourAt(700, 405), twice = game.colourAt(700, 601);
  EXPECT_TRUE(once != paper && twice != paper);
  game.drag({{700, 600}, {700, 200}});
  game.advance(20ms);
  EXPECT_NE(game.colourAt(700, 405), once);
  EXPECT_EQ(game.sounds(), Texts{});
}

// ---- The trace test: four stars along the first stroke of an A ----

struct TraceTest : Game {
  TraceTest()
      : Game(
            R"(<effect effectName="TraceTest" pngName="res/big/A.png" mask="res/big/A_mask.png"><coordinates x="396" y="221"/>
                <coordinates x="y"/><coordinates x="365" y="318"/><coordinates x="334" y="415"/><coordinates x="303" y="512"/>
                </effect>)") {}
  std::vector<double> stars() {
    std::vector<double> alphas;
    for (auto& object : findAll())
      if (object.content.find("learn_trace/star") != std::string::npos)
        alphas.push_back(std::round(object.alpha * 100));
    return alphas;
  }
};

TEST(TraceTest, IsWrittenFromStarToStar) {
  TraceTest game;
  using Alphas = std::vector<double>;
  EXPECT_EQ(game.stars(), (Alphas{50, 25, 20, 15}))
      << "the invalid point has no star, but counts for the opacity";
  game.touch(396, 221);
  EXPECT_EQ(game.stars()[0], 50) << "only a moving finger reaches a star";
  game.drag({{396, 215}, {396, 221}});
  game.drag({{365, 312}, {365, 318}});
  EXPECT_EQ(game.stars(), (Alphas{100, 100, 35, 30}));
  game.drag({{150, 150}, {396, 221}});
  EXPECT_EQ(game.colourAt(200, 165), game.colourAt(200, 400)) << "paint is only visible inside the letter";

  game.drag({{334, 409}, {334, 415}});
  game.drag({{303, 506}, {303, 512}});
  EXPECT_TRUE(game.plays("clapping.mp3"));
  game.advance(1400ms);
  EXPECT_EQ(game.colourAt(520, 512), 0xfffc00u) << "the whole letter is filled";
  EXPECT_EQ(game.stars(), (Alphas{100, 100, 100, 100}));
  game.advance(1100ms);
  EXPECT_EQ(game.stars(), (Alphas{0, 0, 0, 0}));
}

TEST(TraceTest, AcceptsAnyOtherOrder) {
  TraceTest game;
  for (auto [x, y] : {std::pair{303., 512.}, {334., 415.}, {365., 318.}}) game.drag({{x, y - 6}, {x, y}});
  EXPECT_EQ(game.sounds(), Texts{});
  game.drag({{396, 190}, {396, 221}});
  EXPECT_TRUE(game.plays("right.mp3"));
  EXPECT_FALSE(game.shows("Reader/sketch_kit/learn_trace/star1.png"));
}

// ---- Connecting dots, and the tools for authors ----

const std::string dots =
    R"(<coordinates x="300" y="200"/><coordinates x="700" y="200"/><coordinates x="700" y="500"/></effect>)";

std::string withPicture(const std::string& effect) {
  return "<effect pngName=\"dot.png\" effectName=" + effect + dots;
}

TEST(ConnectTheDots, AreJoinedInTheirOrder) {
  Game game(withPicture(R"("ConnectTheDots" sound="tada.wav">)"),
            {{"effects/dot.png", dot()}, {"tada.wav", wav(100)}});
  const unsigned red = 0xff0000, background = game.colourAt(500, 200);
  game.drag({{330, 200}, {700, 200}});
  EXPECT_EQ(game.colourAt(500, 200), background) << "the finger went down beside the dot";
  game.drag({{300, 200}, {700, 500}});
  EXPECT_EQ(game.colourAt(500, 200), background) << "the finger skipped a dot";
  game.drag({{300, 200}, {700, 200}, {600, 300}});
  game.advance(20ms);
  EXPECT_EQ(game.colourAt(500, 200), red);
  EXPECT_EQ(game.colourAt(650, 250), background) << "the line ends at the finger";

  game.finger(5, Phase::began, 200, 600);  // another finger rests on the page
  game.drag({{700, 200}, {700, 500}});
  EXPECT_FALSE(game.shows("creator/star1.png"));
  game.drag({{700, 500}, {690, 500}});
  game.advance(200ms);
  EXPECT_TRUE(game.printed("done all"));
  EXPECT_TRUE(game.shows("Tales/effects/dot.png"));
  EXPECT_EQ(game.listen(3500ms), Texts{"tada.wav"});
  EXPECT_EQ(game.colourAt(500, 200), background);
}

TEST(AuthorsTools, WriteWhatABookNeeds) {
  Game game(withPicture(R"("ConnectTheDots" drawType="star">)"), {{"effects/dot.png", dot()}});
  const std::string file = "documents/starAxis.xml";
  const std::string letter =
      "\t<letter image=\"apple.png\" sound=\"apple.mp3\">\n"
      "\t\t<coordinates x=\"512\" y=\"342\"/>\n\t</letter>";
  const std::string traceTest =
      "\t<effect effectType=\"page\" effectName=\"TraceTest\" bgImg=\"\" bgX=\"\" bgY=\"\" title=\"A\" "
      "pngName=\"A.png\" mask=\"A_mask.png\" pic=\"A_pic.png\" sound=\"A.mp3\">\n"
      "\t\t<coordinates x=\"396.5\" y=\"221\"/>\n\t</effect>\n";
  game.touch(512, 342);
  game.stop();
  game.stop();
  EXPECT_EQ(game.read(file), letter);

  game.start(R"(<effect effectName="CoordinatesGenerator" pngName="A"/>)");
  game.touch(396.5, 221);
  game.touch(200, 400);  // beside the letter
  game.stop();
  game.stop();
  EXPECT_EQ(game.read(file), letter + traceTest);

  game.start(withPicture(R"("ConnectTheDots" drawType="star">)"));
  game.touch(512, 342);
  // The app unpacks its own pictures in the background. This waits until it has finished. Otherwise the disk
  // error would hit the unpacking instead of the file with the points.
  game.settle();
  game.failDiskOperation(1);
  game.stop();
  EXPECT_EQ(game.read(file), letter + traceTest) << "the disk was full";
  game.start(withPicture(R"("ConnectTheDots" drawType="star">)"));
  game.touch(512, 342);
  game.stop();
  EXPECT_EQ(game.read(file), letter + letter + letter);
}

TEST(AuthorsTools, SaveRecordedPointsWhenTheAppExits) {
  Reading app(
      {{"coordinates.xml", oneSquareFrame},
       {"output.xml",
        R"(<b><p><f><s><sound><effect effectName="CoordinatesGenerator" effectType="page" pngName="I"/></sound></s></f></p></b>)"}});
  app.openFrame();
  app.touch(412, 342);
  app.end();
  EXPECT_NE(app.read("documents/starAxis.xml").find("x=\"412\""), std::string::npos);
}

}  // namespace
