#include "tests/app/activities/game.h"

using namespace engine;

namespace {

const std::string kit = "Reader/sketch_kit/";

struct Spelling : Game {
  explicit Spelling(const std::string& word)
      : Game(R"(<effect effectName="spellGamePlay" path="LearnWords" pngName="res/)" + word +
             R"(" spellSndName="res/)" + word + R"(.mp3"/>)") {
    for (int i = 0; i < 100 && !shows(letter(word.substr(0, 1))); ++i) pass(100ms);  // the instruction
  }
  static std::string letter(const std::string& name) {
    return kit + "LearnAlphabetBig/options/" + name + ".png";
  }
  void take(const std::string& name) {
    auto seen = find(letter(name));
    touch(seen.x, seen.y);
  }
  // The sounds that begin within the time, in their order.
  Texts listen(Ms time) {
    Texts heard, before = sounds();
    for (Ms passed{0}; passed < time; passed += 50ms) {
      pass(50ms);
      auto now = sounds();
      for (auto& sound : now)
        if (!std::ranges::count(before, sound)) heard.push_back(sound);
      before = now;
    }
    return heard;
  }
};

TEST(SpellGame, SpellsTheWordAloudAtTheEnd) {
  struct {
    std::vector<const char*> touched;
    Ms untilSpelled;
    Texts heard;
  } cases[] = {{{"c", "a", "t"}, 5000ms, {"great.mp3", "clapping.mp3", "c.mp3", "a.mp3", "t.mp3", "cat.mp3"}},
               {{"t", "c", "a"}, 1500ms, {"good.mp3", "c.mp3", "a.mp3", "t.mp3", "cat.mp3"}}};
  for (auto& [touched, untilSpelled, heard] : cases) {
    Spelling game("cat");
    for (auto letter : touched) game.take(letter);
    EXPECT_EQ(game.listen(untilSpelled + 6s), heard);
    EXPECT_LT(game.find(game.letter("c")).x, game.find(game.letter("a")).x);
    EXPECT_LT(game.find(game.letter("a")).x, game.find(game.letter("t")).x);

    // A touch on the picture spells it once more, and says the word while that goes on.
    game.touch(kit + "LearnWords/cat.png");
    EXPECT_TRUE(game.plays("c.mp3"));
    game.touch(kit + "LearnWords/cat.png");
    EXPECT_TRUE(game.plays("cat.mp3"));
  }
}

TEST(SpellGame, FillsTheDoubledLettersFromTheLeft) {
  Spelling game("apple");
  game.take("p");
  game.pass(600ms);
  EXPECT_EQ(game.find(game.letter("p")).x, 155);
}

}  // namespace
