// Games with moving objects to touch.
#include <array>

#include "app/activities/activities.h"
#include "tests/app/activities/game.h"

using namespace engine;

namespace {

const std::string kit = "Reader/sketch_kit/";

// ---- The colour that is asked for ----

struct Colours : Game {
  Colours()
      : Game(R"(<effect effectName="Identify" path="LearnColors/" pngName="res/red" spellSndName="res/red.mp3"
                 infoSnd="res/find_colour.mp3"><a pngName="res/blue"/><a pngName="res/red"/></effect>)") {}
  // Waits for an option with this colour, and touches it.
  void touchNext(const std::string& colour) {
    const std::string option = kit + "LearnColors/options/" + colour + ".png";
    // Waits at most 200 * 50 ms = 10 s of the app's time.
    for (int i = 0; i < 200 && !shows(option); ++i) advance(50ms);
    touch(option);
    advance(50ms);
  }
  // Counts the drops of paint on the screen. The game adds one for each right touch.
  int drops() {
    return int(std::ranges::count_if(findAll(kit + "LearnColors/red.png"), &ObjectSnapshot::onScreen));
  }
};

TEST(Identify, EndsAfterSixRightTouches) {
  Colours game;
  EXPECT_EQ(game.sounds(), Texts{"find_colour.mp3"});
  EXPECT_EQ(game.listen(4s), Texts{"red.mp3"});
  for (int i = 1; i <= 6; ++i) {
    game.touchNext("red");
    EXPECT_EQ(game.drops(), i);
  }
  EXPECT_TRUE(game.plays("great.mp3") && game.plays("clapping.mp3"));
  EXPECT_TRUE(game.shows(kit + "LearnNumbers/cake.png"));
  game.advance(5s);
  EXPECT_FALSE(game.shows(kit + "LearnColors/options/blue.png"));
}

TEST(Identify, AcceptsARightTouchWhileTheQuestionIsAnimated) {
  Colours game;
  const std::string asked = kit + "LearnColors/ques/red.png", option = kit + "LearnColors/options/red.png";
  // Waits up to 100 s for a moment when the right option is on the screen and the question is
  // enlarged beyond 1.5, so that the touch falls into the animation.
  for (int i = 0; i < 1000 && !(game.shows(option) && game.find(asked).xScale > 1.5); ++i)
    game.advance(100ms);
  game.touch(option);
  game.advance(1s);
  // The touch must not leave the question at a size from the middle of the animation.
  for (auto& object : game.findAll(asked)) EXPECT_EQ(object.xScale, 0.9);
}

TEST(Identify, RepeatsTheQuestion) {
  Colours game;
  // The reminder is expected 10 s after the start, between 9.9 s and 10.1 s.
  game.advance(9900ms);
  EXPECT_EQ(game.listen(200ms), Texts{"find_colour.mp3"}) << "a reminder, since nothing was touched";
  for (int i = 0; i < 3; ++i) game.touchNext("blue");
  // The right touch starts the count of wrong ones afresh. Without that, the message would come
  // with the next wrong touch instead of the fourth after it.
  game.touchNext("red");
  for (int i = 0; i < 3; ++i) game.touchNext("blue");
  EXPECT_FALSE(game.plays("noyouneedto.mp3"));
  game.touchNext("blue");
  EXPECT_TRUE(game.plays("noyouneedto.mp3"));
  auto heard = game.listen(12s);
  EXPECT_EQ(heard, Texts{"red.mp3"}) << "no reminder while the child plays";
}

// ---- Balloons ----

TEST(Counting, CountsInTheOrderOfTheTouches) {
  Game game(R"(<effect effectName="Counting" pngName="res/3.png"/>)");
  EXPECT_EQ(game.sounds(), Texts{"touchncount.mp3"});
  EXPECT_EQ(game.listen(5s), Texts{"3.mp3"});
  for (int i = 1; i <= 3; ++i) {
    // Counted balloons are in the row at y = 120, so y > 175 picks one that is still to be
    // touched.
    for (auto& object : game.findAll())
      if (object.content.find("balloons/") != std::string::npos && object.y > 175) {
        game.touch(object.x, object.y);
        EXPECT_TRUE(game.plays(std::to_string(i) + ".mp3"));
        break;
      }
    game.advance(600ms);
    // The row has a place every 65 units: x is 155, 220 and 285 for the three balloons.
    game.touch(90 + 65 * i, 120);  // a balloon in the row says its number again
    EXPECT_TRUE(game.plays(std::to_string(i) + ".mp3"));
    game.advance(1s);
  }
  EXPECT_TRUE(game.shows(kit + "LearnCounting/welldone.png"));
  // At the end the game counts up once more by itself.
  EXPECT_EQ(game.listen(8s), (Texts{"1.mp3", "2.mp3", "3.mp3"}));
}

// ---- Bubbles ----

struct Bubbles : Game {
  Bubbles(const char* module, const char* first, const char* operation, const char* second = "")
      : Game(R"(<effect effectName="none"/>)") {
    // The page's own effect is "none", so the question's game is started directly. The values are
    // passed as arguments because the function runs in the app's process, where the test's
    // variables can't be read.
    run(
        [](std::string module, std::string first, std::string operation, std::string second) {
          app::Reader::Effect question;
          question.set("num1", first);
          question.set("operation", operation);
          // An empty `second` leaves `num2` unset, which is how a test asks a question with a
          // missing number.
          if (!second.empty()) question.set("num2", second);
          using namespace app::activities;
          module == "sum" ? bubble_math_lib::initialize(question) : more_less_lib::initialize(question);
        },
        std::string(module), std::string(first), std::string(operation), std::string(second));
  }
  std::vector<ObjectSnapshot> bubbles() {  // the texts on the bubbles in the middle of the screen
    std::vector<ObjectSnapshot> found;
    bool isNext = false;
    for (auto& object : findAll()) {
      // The text of a bubble directly follows the bubble's picture in the list. The limits leave
      // out bubbles near the top and bottom of the screen.
      if (isNext && object.onScreen && object.bounds.top > 100 && object.bounds.bottom < 450)
        found.push_back(object);
      isNext = object.content == kit + "bubble.png";
    }
    return found;
  }
  // Pops the next bubble with this text. Returns whether it was right.
  bool pop(const std::string& text) {
    // 900 rounds of 400 ms give the bubble 6 minutes of the app's time to come by.
    for (int i = 0; i < 900; ++i, advance(400ms))
      for (auto& object : bubbles())
        if (object.content == text) {
          touch(object);
          const bool isRight = !plays("water_blast.mp3");
          advance(600ms);
          return isRight;
        }
    // The added failure matters to callers that expect false: a bubble that never came must not
    // pass as a wrong answer.
    ADD_FAILURE() << "no bubble says " << text;
    return false;
  }
};

// Some wrong answers are those of likely mistakes: 1 for 7 - 8 with the numbers swapped, 2 for 5 /
// 2 without the fraction. In the "more" cases the given number stands on the left: 5 "less than"
// is answered by 9, since 5 < 9.
TEST(Bubbles, KnowTheAnswer) {
  struct {
    const char *module, *first, *operation, *second, *right, *wrong;
  } cases[] = {{"sum", "7", "plus", "8", "15", "5"},
               {"sum", "7", "minus", "8", "-1", "1"},
               {"sum", "5", "divide", "2", "2.5", "2"},
               {"sum", "1", "multiply", "1", "1", "2"},
               {"sum", "1", "divide", "2", "0.5", "1"},
               {"more", "5", "less than", "", "9", "4"},
               {"more", "5", "greater than", "", "1", "6"},
               {"more", "8", "<", "", "9", "1"},
               {"more", "5", "=", "", "5", "6"}};
  for (auto& [module, first, operation, second, right, wrong] : cases) {
    Bubbles game(module, first, operation, second);
    EXPECT_TRUE(game.pop(right)) << first << operation << second;
    EXPECT_FALSE(game.pop(wrong)) << first << operation << second;
  }
}

TEST(Bubbles, FillAStar) {
  Bubbles game("sum", "2", "plus", "3");
  for (int i = 0; i < 10; ++i) game.pop("5");
  EXPECT_TRUE(game.plays("clapping.mp3"));
  // The answer takes the place of the question mark.
  EXPECT_TRUE(game.shows("5") && !game.shows("?"));
  game.advance(3s);
  EXPECT_TRUE(game.bubbles().empty());
}

// These have no answer to offer: a division by 0, a missing second number, a digit above 9, and an
// unknown operation. The game must then add nothing to the page.
TEST(Bubbles, RefuseQuestionsWithoutAnAnswer) {
  for (auto [module, first, operation, second] : {std::array{"sum", "4", "divide", "0"},
                                                  {"sum", "4", "plus", ""},
                                                  {"more", "9", "less than", ""},
                                                  {"more", "4", "near", ""}}) {
    Bubbles game(module, first, operation, second);
    EXPECT_EQ(game.findAll().size(), game.emptyPageObjects) << operation;
    EXPECT_TRUE(game.printed("Opps..."));
  }
}

}  // namespace
