#include "app/Reader/iBookEffects.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/Reader/sound.h"
#include "app/main.h"
#include "app/modules.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"
#include "tests/support/app.h"

using namespace app;
using Reader::Effect;

namespace {

// Runs a test with a book that contains small pictures and sounds of one second, in an otherwise empty app.
void withBook(std::function<void()> test) {
  inApp([=] {
    toast = &generalToast;
    folderName = "Owl";
    Group square = group();
    rectangle(20, 10).at(10, 5).into(square);
    for (auto name : {"a", "b", "a1", "a2", "b1"})
      ASSERT_TRUE(savePicture(square, caches / ("Owl/effects/"s + name + ".png")));
    square.remove();
    useFakeMicrophone(true);
    for (auto name : {"Owl/one.wav", "Owl/two.wav"}) {
      Recording recording = record(caches / name);
      inside::advance(1s);
      recording.stop();
    }
    test();
  });
}

Effect effect(const std::string& name, const std::string& values, const std::string& children = "") {
  return Reader::frameEffect(*parseXml("<e effectName=\"" + name + "\" " + values + ">" + children + "</e>"));
}
void start(const std::string& name, const std::string& values, const std::string& children = "") {
  Reader::iBookEffects::initialize(effect(name, values, children));
}

Texts sounds() {
  Texts names;
  for (auto& voice : allPlaying()) names.push_back(voice.file().name);
  return names;
}

Texts texts() {
  Texts all;
  for (auto& seen : inside::allObjects())
    if (seen.onScreen) all.push_back(seen.content);
  return all;
}

bool isAtRest() {
  inside::advance(120ms);
  return inside::allObjects().empty() && allPlaying().empty() && !timeUntilDue();
}

const std::string allAttributes =
    R"(pngName="a" pngName1="a" pngName2="b" pngNum="1" image1="a" image2="b" chairImg="a" touchImg="a"
       overlay="b" x="500" y="300" x1="100" y1="100" x2="200" y2="200" startX="100" startY="300" endX="300"
       endY="300" touchImgX="400" touchImgY="400" xMin="100" xMax="900" yMin="100" yMax="600" x1Min="100"
       x1Max="110" y1Min="100" y1Max="400" x2Min="200" x2Max="210" y2Min="100" y2Max="300" endYRange="50"
       xReference="0.5" yReference="1" startScaleX="1" startScaleY="1" endScaleX="3" endScaleY="3"
       rotation="20" startAlpha1="1" endAlpha1="0" startAlpha2="0" endAlpha2="1" delay="200"
       transitTime="1000" rate="20" rateTime="1000" loop="0" loopNum="2" frameW="10" frameH="10" frameNum="2"
       direction="left" soundEffectName="one.wav")";

const char* const visualEffects[] = {"fire",
                                     "star",
                                     "wisp",
                                     "leafFall",
                                     "leafRise",
                                     "leafBlow",
                                     "gemsFall",
                                     "collect",
                                     "tears",
                                     "magicStars",
                                     "fly",
                                     "flip",
                                     "flipAndMove",
                                     "bam",
                                     "CampFire",
                                     "leftToRight",
                                     "rightToLeft",
                                     "topToDown",
                                     "downToTop",
                                     "transitScale",
                                     "blink",
                                     "transitNBackScale",
                                     "transitDissolve",
                                     "spriteSheet",
                                     "rockingChair",
                                     "callOtherEffect",
                                     "AppsPromotion"};

}  // namespace

TEST(PageEffects, ShowSomethingAndLeaveNothing) {
  withBook([] {
    for (const std::string name : visualEffects) {
      start(name, allAttributes);
      inside::advance(1s);
      EXPECT_FALSE(inside::allObjects().empty()) << name;
      Reader::iBookEffects::initialize(effect(name, allAttributes));  // a second start must do no harm
      inside::advance(700ms);
      Reader::iBookEffects::stop(name);
      EXPECT_TRUE(isAtRest()) << name;
      start(name, "");  // without the required values
      Reader::iBookEffects::stop(name);
      EXPECT_TRUE(isAtRest()) << name << " without anything";
    }
  });
}

// The app must survive any values in a book.
TEST(PageEffects, WithstandAnyNumbers) {
  withBook([] {
    const char* const numbers[] = {"0", "-1", "1", "0.5", "300", "1e300", "-1e300", "1e-300"};
    const auto names = split(allAttributes, "=\"");
    for (int round = 0; round < 12; ++round)
      for (const std::string name : visualEffects) {
        Effect wild = effect(name, allAttributes);
        for (auto& key : names)
          if (const std::string last = key.substr(key.find_last_of(" \n") + 1); wild.number(last))
            wild.set(last, numbers[random(0, 7)]);
        Reader::iBookEffects::initialize(wild);
        inside::advance(300ms);
        Reader::iBookEffects::stop(name);
      }
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, PicturesGoWhereTheBookSays) {
  withBook([] {
    struct {
      const char* name;
      double ObjectSnapshot::*value;
      std::array<double, 3> expected;  // after 0.2, 1.2 and 2.2 seconds
    } cases[] = {{"leftToRight", &ObjectSnapshot::x, {140, 300, 300}},
                 {"bam", &ObjectSnapshot::xScale, {0.01, 1, 1}},
                 {"transitScale", &ObjectSnapshot::rotation, {0, 20, 20}},
                 {"transitNBackScale", &ObjectSnapshot::xScale, {1, 3, 1}},
                 {"transitDissolve", &ObjectSnapshot::alpha, {1, 0, 0}},
                 {"fly", &ObjectSnapshot::y, {300, 350, 250}},
                 {"rockingChair", &ObjectSnapshot::rotation, {0, -4, -12}}};
    for (auto& [name, value, expected] : cases) {
      start(name, allAttributes);
      inside::advance(200ms);
      for (double wanted : expected) {
        EXPECT_NEAR(inside::allObjects().at(0).*value, wanted, 1e-6) << name;
        inside::advance(1s);
      }
      Reader::iBookEffects::stop(name);
    }
    // If the effect starts again after the picture has arrived, the picture flips in place.
    Effect crab = effect("flipAndMove", allAttributes);
    for (int starts = 0; starts < 2; ++starts) {
      Reader::iBookEffects::initialize(crab);
      inside::advance(2s);
      EXPECT_EQ(inside::allObjects().size(), 2u);
      EXPECT_EQ(inside::allObjects()[0].x, 300);
      EXPECT_EQ(timeUntilDue().has_value(), starts > 0);
    }
  });
}

TEST(PageEffects, SwarmsAddAndRemoveObjectsInTime) {
  withBook([] {
    start("CampFire", R"(pngName="a" xMin="400" xMax="600" yMin="100" yMax="600" delay="500" loop="3")");
    for (auto [time, sparks] : std::initializer_list<std::pair<Ms, int>>{
             {690ms, 0}, {20ms, 20}, {200ms, 40}, {200ms, 60}, {1500ms, 0}}) {
      inside::advance(time);
      EXPECT_EQ(int(inside::allObjects().size()), sparks);
    }
    start("magicStars", R"(pngName="a" pngNum="1" xMin="0" xMax="900" yMin="0" yMax="600" x="500" y="300")");
    inside::advance(400ms);
    EXPECT_EQ(inside::allObjects().size(), 2u);
    inside::advance(1200ms);
    EXPECT_TRUE(isAtRest());  // it ends by itself
    Effect still = effect("tears", allAttributes);
    still.set("rate", "0");
    Reader::iBookEffects::initialize(still);
    inside::advance(20s);
    // With rate 0 the drops don't fall, so none disappears. There are never more than 29.
    EXPECT_EQ(inside::allObjects().size(), 29u);
  });
}

// An effect starts again, for example, if the child touches the same picture once more.
TEST(PageEffects, FinishedEffectsCanStartAgain) {
  withBook([] {
    const Texts one{"Owl/effects/a.png"}, other{"Owl/effects/b.png"};
    struct {
      const char* name;
      std::array<Texts, 4> shown;  // after each start, and a moment later
    } cases[] = {{"flip", {one, other, other, one}}, {"blink", {one, {}, one, {}}}};
    for (auto& [name, shown] : cases) {
      Effect ends = effect(name, allAttributes);
      ends.set("loop", "1");
      for (int i = 0; i < 4; ++i) {
        if (i % 2 == 0) Reader::iBookEffects::initialize(ends);
        EXPECT_EQ(texts(), shown[i]) << name << i;
        inside::advance(210ms);
      }
      Reader::iBookEffects::stop(name);
      EXPECT_TRUE(isAtRest()) << name;
    }
  });
}

TEST(PageEffects, OneSoundPlaysUntilAStop) {
  withBook([] {
    const std::string one = R"(soundEffectName="one.wav")", two = R"(soundEffectName="two.wav")";
    start("none", one);
    start("campfire", two);  // there is no such effect
    EXPECT_EQ(sounds(), Texts{"Owl/one.wav"});
    inside::advance(2s);
    EXPECT_TRUE(texts().back().starts_with("This page has enhanced effects"));
    start("none", two);
    EXPECT_TRUE(sounds().empty());
    Reader::iBookEffects::stop("anything");
    start("Puzzle", two);  // without its required "pngName", only the sound starts
    EXPECT_EQ(sounds(), Texts{"Owl/two.wav"});
    Reader::iBookEffects::stop("none");
    EXPECT_TRUE(sounds().empty());
    start("none", R"(soundEffectName="../Crow/caw.wav")");
    start("none", one);
    EXPECT_EQ(sounds(), Texts{"Owl/one.wav"});  // a missing sound doesn't block the next one
  });
}

TEST(PageEffects, SoundsPlayInTurn) {
  withBook([] {
    const std::string both = R"(<s sndName="one.wav"/><s/><s sndName="two.wav"/>)";
    start("sequentialSndPlay", "", both);
    EXPECT_EQ(sounds(), Texts{"Owl/one.wav"});
    inside::advance(1100ms);
    EXPECT_EQ(sounds(), Texts{"Owl/two.wav"});
    Reader::iBookEffects::stop("sequentialSndPlay");
    start("sequentialSndPlay", R"(delay="500")", R"(<s sndName="missing.wav"/><s sndName="two.wav"/>)");
    inside::advance(1s);
    EXPECT_TRUE(isAtRest());  // ends at the missing sound
  });
}

TEST(PageEffects, ATouchedPictureCallsAnotherEffect) {
  withBook([] {
    start("callOtherEffect", allAttributes + R"( callEffectName="leafFall")");
    inside::advance(1100ms);                 // the picture blinks, and is invisible now
    inside::drag({{400, 400}, {700, 100}});  // the finger is lifted elsewhere
    Reader::iBookEffects::stop("callOtherEffect");
    inside::advance(1s);
    EXPECT_FALSE(inside::allObjects().empty());  // the leaves keep falling
    Reader::iBookEffects::stopCalledEffects();
    inside::advance(1s);
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, ATouchedPictureAddsStarsEachTime) {
  withBook([] {
    start("callOtherEffect", R"(touchImg="a" touchImgX="400" touchImgY="400" callEffectName="magicStars"
          pngName="a" pngNum="1" xMin="100" xMax="900" yMin="100" yMax="600" x="500" y="300" createTime="100"
          loop="3")");
    inside::advance(1300ms);
    const auto atRest = inside::allObjects().size();
    for (int touch = 0; touch < 2; ++touch) {
      inside::touch(400, 400);
      inside::advance(350ms);
      EXPECT_GT(inside::allObjects().size(), atRest);
      inside::advance(5s);
      EXPECT_EQ(inside::allObjects().size(), atRest);
    }
    Reader::iBookEffects::stop("callOtherEffect");
    Reader::iBookEffects::stopCalledEffects();
  });
}

TEST(PageEffects, APagesOwnEffectReplacesACalledOne) {
  withBook([] {
    start("callOtherEffect", allAttributes + R"( callEffectName="bam")");
    inside::touch(400, 400);
    Reader::iBookEffects::stop("callOtherEffect");
    start("bam", R"(pngName="b" x="500" y="300" transitTime="100")");
    inside::advance(200ms);
    EXPECT_EQ(texts(), Texts{"Owl/effects/b.png"});
    Reader::iBookEffects::stop("bam");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, APromotionOpensOnlyWebAddresses) {
  App app({.script = [] { folderName = "Owl"; }});
  for (std::string link : {"https://example.org/owls", "file:///etc/passwd"}) {
    app.run(
        [](std::string link) {
          Group square = group();
          rectangle(100, 100).at(50, 50).into(square);
          EXPECT_TRUE(savePicture(square, caches / "Owl/effects/a.png"));
          square.remove();
          start("AppsPromotion", R"(pngName="a" x="300" y="300" androidUrl=")" + link + "\"");
        },
        link);
    app.touch(300, 300);
    app.run([] { Reader::iBookEffects::stop("AppsPromotion"); });
  }
  EXPECT_EQ(app.openedAddresses(), Texts{"https://example.org/owls"});
  EXPECT_EQ(app.read("caches/customAd.txt"), std::to_string(1'709'629'622 + 120));
}

TEST(PageEffects, SpriteSheetsPlayTheirAnimations) {
  withBook([] {
    auto visible = [] {
      int count = 0;
      for (auto& seen : inside::allObjects()) count += seen.onScreen && seen.content == "Owl/effects/b.png";
      return count;
    };
    auto make = [](const std::string& name, const std::map<std::string, std::string>& more) {
      Effect result = effect(name, allAttributes);
      result.set("soundEffectName", "missing.wav");
      for (auto& [key, value] : more) result.set(key, value);
      return result;
    };
    Reader::iBookEffects::initialize(make("randomSprite", {{"spriteImg", "b"}}));
    for (int expected : {1, 1, 0}) {  // it plays twice, for one second each
      inside::advance(700ms);
      EXPECT_EQ(visible(), expected);
    }
    Reader::iBookEffects::stop("randomSprite");

    Reader::iBookEffects::initialize(make("touchToShoot", {{"spriteImg", "a1"},
                                                           {"blastImg", "b"},
                                                           {"blastFrameW", "10"},
                                                           {"blastFrameH", "10"},
                                                           {"blastRateTime", "500"},
                                                           {"blastLoopNum", "1"},
                                                           {"touchEffectType", "backForth"}}));
    inside::advance(2100ms);
    EXPECT_EQ(visible(), 2);  // the blast and the overlay
    inside::advance(500ms);
    EXPECT_EQ(visible(), 1);
    Reader::iBookEffects::stop("touchToShoot");

    Reader::iBookEffects::initialize(
        make("bubbleTouch", {{"radius", "10"}, {"soundName", "none"}, {"spriteSheetName", "b"}}));
    auto ball = [] { return inside::allObjects().back(); };
    const double x = ball().x;
    inside::advance(500ms);
    EXPECT_NE(ball().x, x);
    inside::touch(ball().x, ball().y);
    EXPECT_EQ(visible(), 1);
    inside::advance(2100ms);
    EXPECT_EQ(visible(), 0);
    Reader::iBookEffects::stop("bubbleTouch");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, WordsAreHighlightedInTime) {
  withBook([] {
    const std::string words =
        R"(<wordrect x="100" y="50" w="80" h="30" delay="0" alpha="0.3"/><wordrect x="1" y="1" h="1" delay="300"/>
           <wordrect x="200" y="50" w="80" h="30" delay="600" xReference="0"/>)";
    start("ParaHighlight", "", words);
    start("WordHighlight", "", words);
    inside::advance(210ms);
    auto seen = inside::allObjects();
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_TRUE(seen[0].alpha == 0.5 && seen[0].xScale > 1.1 && seen[1].alpha == 0);
    EXPECT_TRUE(seen[2].alpha == 0.3 && seen[2].x == 100);
    inside::advance(2s);
    seen = inside::allObjects();
    EXPECT_TRUE(seen[0].alpha == 0 && seen[1].alpha == 0 && seen[2].bounds.left == 200);
    Reader::iBookEffects::stop("ParaHighlight");
    Reader::iBookEffects::stop("WordHighlight");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, TouchedAreasAndWordsPlayTheirSounds) {
  withBook([] {
    start("MultiObjectTouch", "",
          R"(<rect x="300" y="300" w="100" h="100" snd="one.wav"/>
             <rect x="300" y="300" w="50" h="50" snd="sound/nil.mp3"/>)");
    start("WordByWordTouch", "", R"(<touchWord text="Owl" x="600" y="300" font="60" snd="two.wav"/>)");
    inside::touch(300, 300);  // the touch passes through the silent area
    EXPECT_EQ(sounds(), Texts{"Owl/one.wav"});
    inside::touch(600, 300);
    EXPECT_EQ(sounds().size(), 2u);
    Reader::iBookEffects::stop("MultiObjectTouch");
    Reader::iBookEffects::stop("WordByWordTouch");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, AnyWordOfAParagraphIsFound) {
  withBook([] {
    start("WordDetection", "",
          R"(<para text="The cat. A dog was here, große Füße" textX="100" textY="100" width="16"/>)");
    struct {
      int line;
      const char *before, *word;
    } cases[] = {{1, "Th", "The"}, {1, "The ", "cat"},     {1, "The cat. A do", "dog"},
                 {1, "The", ""},   {2, "was he", "here,"}, {2, "was here, groß", "große"},
                 {3, "Fü", "Füße"}};
    for (auto& [line, before, word] : cases) {
      inside::touch(103 + measure(before, {.size = 30}).width, 82 + line * 36);
      inside::advance(300ms);
      EXPECT_EQ(texts().back(), "word is : "s + word) << before;
      inside::advance(3s);
    }
    inside::touch(500, 118);  // beyond the end of a line
    inside::advance(300ms);
    EXPECT_EQ(texts().size(), 1u);
    inside::touch(105, 118);
    Reader::iBookEffects::stop("WordDetection");  // the page is turned before the voice starts
    inside::settle(100ms);
    EXPECT_EQ(sounds(), Texts{});
  });
}

TEST(PageEffects, ChildrensRecordingsPlayInBooks) {
  withBook([] {
    const std::string two =
        R"(<creatorAnim effectName="Float" pngName="a.png" startX="120.7" startY="300" endX="220.2" endY="300"
                        transitTime="500"/>
           <creatorAnim effectName="Dance" pngName="a.png" startX="1" startY="1"/>
           <creatorAnim effectName="Hint" pngName="b.png" startX="500" startY="300" transitTime="0" delay="900"/>)";
    start("playCreatorAnimation", "", two);
    start("playCreatorAnimation", "", two);
    inside::advance(500ms);
    auto seen = inside::allObjects();
    ASSERT_EQ(seen.size(), 4u);
    EXPECT_TRUE(seen[0].x == 220 && seen[1].alpha == 0);
    inside::advance(500ms);
    seen = inside::allObjects();
    EXPECT_TRUE(seen[0].x == 120 && seen[1].alpha == 1);
    Reader::iBookEffects::stop("playCreatorAnimation");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, APanelLooksAsInTheCreator) {
  withBook([] {
    pageScale = 2;
    start("CreatorPreview", "", R"(<obj type="rect" w="497"/>)");
    EXPECT_TRUE(isAtRest());
    start("CreatorPreview", "",
          R"(<obj name="Project/u/book/a.png" x="300" y="256" xscale="0.5" xflip="yes"/>
             <obj name="Assets/none.png" x="256" y="256" rotation="90"/><obj name="both" type="text"/>
             <obj type="para2" textstr="Once upon a time" x="256" y="200" r="255"/>)");
    auto seen = inside::allObjects();
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_TRUE(seen[0].x == 600 && seen[0].y == 342 && seen[0].xScale == -1 && seen[0].yScale == 2);
    EXPECT_TRUE(seen[1].content == "creator/asset_delete.png" && seen[1].x == 512 && seen[1].rotation == 90);
    EXPECT_TRUE(seen[2].width == 450 && seen[2].yScale == 2);
    Reader::iBookEffects::stop("CreatorPreview");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, CharactersFollowTheirScript) {
  inApp([] {
    // The character of cue 2 isn't bundled with the app, so the cloud client looks for its file, none.json.
    // There is no such file.
    parseHandlerPBF = &liveClient();
    // The effect looks for characters in the folder `folderName`. The crab isn't in a book's folder.
    folderName = ".";
    const std::string crab =
        R"(jsonPath="Res/spine_example/crab/skeleton.json" assetsPath="Res/spine_example/crab/Images" )";
    const std::string script =
        "<Animation animIndex=\"1\" onStart=\"true\" onExit=\"2;3\" animation=\"walk\" startX=\"100\" "
        "startY=\"300\" endX=\"500\" delay=\"500\" transitTime=\"2000\" exitDelay=\"-500\" " +
        crab +
        "/><Animation animIndex=\"2\" animation=\"walk\" startX=\"1\" startY=\"1\" jsonPath=\"none.json\" "
        "assetsPath=\"none\"/><Animation animIndex=\"3\" onExit=\"1\" removeChar=\"true\" delay=\"1000\" " +
        crab + "/>";
    auto x = [] {
      double sum = 0;  // of the left and right edges of all pictures
      for (auto& part : inside::allObjects()) sum += part.bounds.left + part.bounds.right;
      return sum;
    };
    start("Animation", "", script);
    inside::advance(150ms);
    const double before = x();
    EXPECT_GT(before, 0);
    inside::advance(300ms);
    EXPECT_EQ(x(), before);  // during the delay
    inside::advance(1s);
    EXPECT_GT(x(), before);
    inside::advance(600ms);
    // The character of cue 2 is missing. Cue 3 starts nevertheless, and removes the crab.
    EXPECT_EQ(inside::takeErrors().size(), 1u);
    EXPECT_TRUE(inside::allObjects().empty());
    inside::advance(1s);
    EXPECT_FALSE(inside::allObjects().empty());  // the script starts again
    Reader::iBookEffects::stop("Animation");

    setModules(allModules());
    EXPECT_TRUE(load("spineHandler1"));
    start("Animation", "", script);
    inside::advance(150ms);
    const double playing = x();
    inside::advance(300ms);
    EXPECT_NE(x(), playing);  // this module plays the animation also during the delay
    Reader::iBookEffects::stop("Animation");
    EXPECT_TRUE(isAtRest());
  });
}

TEST(PageEffects, CuesThatStartTogetherStartTheirNextCueOnce) {
  inApp([] {
    // The character of cue 3 isn't bundled with the app, so the cloud client looks for its file, none.json.
    // There is no such file.
    parseHandlerPBF = &liveClient();
    folderName = ".";
    const std::string crab =
        R"(animation="walk" startX="100" startY="300" transitTime="250" jsonPath="Res/spine_example/crab/skeleton.json" )"
        R"(assetsPath="Res/spine_example/crab/Images"/>)";
    const std::string there = R"(<Animation animIndex="1" onStart="true" onExit="2" )" + crab,
                      back = R"(<Animation animIndex="2" onExit="1;3" )" + crab;
    start("Animation", "",
          there + there + back + back +
              R"(<Animation animIndex="3" animation="walk" startX="1" startY="1" jsonPath="none.json" )"
              R"(assetsPath="none"/>)");
    inside::advance(2100ms);
    // Cues 1 and 2 have played in turn, 4 times each. Each time, cue 3 was started once, and reported that
    // its character is missing.
    EXPECT_EQ(inside::takeErrors().size(), 4u);
    Reader::iBookEffects::stop("Animation");
  });
}

TEST(StorySounds, AreAllThere) {
  App app;
  app.run([] {
    EXPECT_TRUE(engine::load("Reader.sound"));
    std::map<std::size_t, int> cues;
    for (auto& page : Reader::sound::cues)
      for (auto& frame : page)
        for (auto& cue : frame) {
          ++cues[page.size()];
          EXPECT_EQ(bool(cue.sound), cue.start_volume.has_value());
        }
    EXPECT_EQ(cues, (std::map<std::size_t, int>{{1, 4}, {6, 24}}));
    EXPECT_TRUE(Reader::sound::sndUIPageTurn && Reader::sound::sndUIZoom1Out);
  });
}
