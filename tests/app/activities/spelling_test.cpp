#include "tests/app/activities/game.h"

using namespace engine;

namespace {

const std::string kit = "Reader/sketch_kit/";

struct Spelling : Game {
  explicit Spelling(const std::string& word)
      : Game(R"(<effect effectName="spellGamePlay" path="LearnWords" pngName="res/)" + word +
             R"(" spellSndName="res/)" + word + R"(.mp3"/>)") {
    for (int i = 0; i < 100 && !shows(letter(word.substr(0, 1))); ++i)
      advance(100ms);  // the letters appear after the instruction
  }
  static std::string letter(const std::string& name) {
    return kit + "LearnAlphabetBig/options/" + name + ".png";
  }
  void touchLetter(const std::string& name) {
    auto object = find(letter(name));
    touch(object.x, object.y);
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
    for (auto letter : touched) game.touchLetter(letter);
    EXPECT_EQ(game.listen(untilSpelled + 6s), heard);
    EXPECT_LT(game.find(game.letter("c")).x, game.find(game.letter("a")).x);
    EXPECT_LT(game.find(game.letter("a")).x, game.find(game.letter("t")).x);

    // The first touch on the picture spells the word again. A second touch meanwhile says the whole word.
    game.touch(kit + "LearnWords/cat.png");
    EXPECT_TRUE(game.plays("c.mp3"));
    game.touch(kit + "LearnWords/cat.png");
    EXPECT_TRUE(game.plays("cat.mp3"));
  }
}

TEST(SpellGame, PutsADoubledLetterIntoTheFirstFreeSlot) {
  Spelling game("apple");
  game.touchLetter("p");
  game.advance(600ms);
  EXPECT_EQ(game.find(game.letter("p")).x, 155);
}

// Returns the letters that are given at the start, and "_" for the others.
std::string given(Game& game, const std::string& word) {
  std::string shown;
  for (char letter : word) {
    auto object = game.find(kit + "LearnAlphabetBig/options/" + letter + ".png");
    shown += object.y == 180 ? letter : '_';
  }
  return shown;
}

TEST(SpellTest, GivesSomeLettersByItsLevel) {
  const std::pair<const char*, const char*> levels[] = {{"first", "_lowers"},
                                                        {"first2", "__owers"},
                                                        {"last", "flower_"},
                                                        {"last2", "flowe__"},
                                                        {"center1", "flo_ers"},
                                                        {"center2", "flo__rs"},
                                                        {"alternate", "f_o_e_s"},
                                                        {"alternate2", "__o__r_"},
                                                        {"all", "_______"},
                                                        {"", "_______"},
                                                        {"firstnlastvisible", "f_____s"},
                                                        {"firstnlastinvisible", "_lower_"}};
  Game game(R"(<effect effectName="none"/>)");
  auto test = [&](const std::string& level, const std::string& word, const std::string& letters) {
    game.start(R"(<effect effectName="SpellTest" wrongPng="x;" pngName="res/)" + letters + R"(" level=")" +
               level + R"("/>)");
    return given(game, word);
  };
  for (auto& [level, shown] : levels) EXPECT_EQ(test(level, "flowers", "f;l;o;w;e;r;s;"), shown) << level;
  EXPECT_EQ(test("center2", "cat", "c;a;t"), "___") << "the word is too short for this level";
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(std::ranges::count(test("random1", "cat", "c;a;t"), '_'), 1);
    EXPECT_EQ(std::ranges::count(test("random2", "cat", "c;a;t"), '_'), 2);
  }
}

TEST(SpellTest, ChecksTheWholeWord) {
  struct {
    std::string word;
    std::vector<const char*> touched;
    Texts heard;
    const char* sign;
  } cases[] = {
      {"cat", {"a", "t", "x"}, {"great.mp3", "clapping.mp3"}, "right.png"},
      {"cat", {"t", "a", "x"}, {"this_is_wrong.mp3", "c.mp3", "a.mp3", "t.mp3", "cat.mp3"}, "wrong.png"},
      {"the", {"h", "e", "x"}, {"great.mp3", "clapping.mp3"}, "right.png"}};  // a word without a picture
  for (auto& [word, touched, heard, sign] : cases) {
    const std::string letters{word[0], ';', word[1], ';', word[2]};
    Game game(R"(<effect effectName="SpellTest" wrongPng="x" level="last2" pngName="res/)" + letters +
              R"(" spellSndName="res/)" + word + R"(.mp3"/>)");
    // The letters start at random places and may cover each other. Within a second they bounce apart.
    game.advance(1s);
    for (std::string letter : touched) {
      auto object = game.find(kit + "LearnAlphabetBig/options/" + letter + ".png");
      game.touch(object.x, object.y);
    }
    EXPECT_EQ(game.listen(8s), heard);
    EXPECT_EQ(game.find(kit + sign).y, 220);
    EXPECT_EQ(game.shows(kit + "LearnAlphabetBig/ques/a.png"), heard.size() > 2)
        << "only a wrong word shows the solution";
    EXPECT_NE(game.find(kit + "LearnAlphabetBig/options/x.png").y, 180) << "a full row takes no more letters";
  }
}

}  // namespace
