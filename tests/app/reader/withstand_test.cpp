// Stress tests of the reader: damaged books, random touches, and long use.
#include <malloc.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "tests/app/reader/book.h"
#include "tests/support/folder.h"

using namespace engine;

namespace {

// Returns the package of a book from the store.
Bytes ourBook() {
  auto built = builtFolder();
  std::ifstream archive(built / "world/web/VYP/books/The_Slow_Way_to_the_Sea.zip", std::ios::binary);
  return {std::istreambuf_iterator<char>(archive), {}};
}

struct OurBook : Reading {
  OurBook() : Reading({{"coordinates.xml", oneSquareFrame}}) {
    run([] { goTo("topic_contents_layout"); });
    write("caches/book.zip", ourBook());
    run([] { unzip(caches / "book.zip", caches / "", [](bool isError) { EXPECT_FALSE(isError); }); });
    settle();
    advance(20s);
    initialState = state();
    run([] {
      app::folderName = "The_Slow_Way_to_the_Sea";
      goTo("Reader.simple_reader");
    });
  }
  // Returns the number of objects, the sounds, and whether a timer is pending.
  Json state() {
    return {findAll().size(), sounds(), run([](const Json&) -> Json { return timeUntilDue().has_value(); })};
  }
  void leave() {
    run([] { goTo("topic_contents_layout"); });
    advance(20s);
    EXPECT_EQ(state(), initialState);
  }
  Json initialState;
};

// Returns the memory in use, in megabytes. Free memory that the allocator keeps is not counted, since it
// differs from run to run.
double memory() {
  const auto used = mallinfo2();
  return double(used.uordblks + used.hblkhd) / (1 << 20);
}

}  // namespace

TEST(TheReaderWithstands, DamagedBooks) {
  const std::string
      frame = R"(<f x="10" y="10" w="1004" h="1004"/>)",
      story =
          R"(<b><p><f><s><w x="1" start="0" end="9">)"
          R"(<e effectName="bam" effectType="word"/></w><snd sndname="a.mp3">)"
          R"(<e effectName="Animation" effectType="page"><Animation animIndex="1" onStart="true" )"
          R"(jsonPath="spine_example/no/skeleton.json" assetsPath="a" animation="b" startX="1" startY="1"/></e>)"
          R"(<e effectName="unheard of" effectType="page"/></snd></s></f></p></b>)";
  const Package books[] = {
      {},
      {{"coordinates.xml", "<b><p><f"}},
      {{"coordinates.xml", "no XML at all"}, {"output.xml", "\0\xff"}},
      {{"coordinates.xml", oneSquareFrame}, {"output.xml", story.substr(0, 90)}},
      {{"coordinates.xml", oneSquareFrame},
       {"output.xml", story},
       {"pages/page0.jpg", "no picture"},
       {"a.mp3", "no sound"}},
      {{"coordinates.xml",
        R"(<b><p><f w="0" h="9"/><f x="a" w="-4" h="1e300"/><f w="1e-300" h="1e-300"/></p><p/></b>)"},
       {"output.xml", story}}};
  for (auto& book : books)
    for (auto kind : {"TextEffect", "AutoPlayBooks", "MyFaceBooks"}) {
      Reading app(book, {.kind = kind});
      app.turn();
      app.doubleTap();
      app.advance(1s);
      app.doubleTap(171, 1);
      app.turn(3);
      app.advance(3s);
      app.errors();  // clears the expected error: an animated character has no files
      while (!app.alerts().empty()) app.pressAlert("OK");
      for (auto& object : app.findAll())
        EXPECT_TRUE(std::isfinite(object.x) && std::isfinite(object.xScale)) << object.name;
      app.touch("Reader/assets/home.png");
      app.advance(100ms);
      EXPECT_EQ(app.screen(), "topic_contents_layout");
    }
}

TEST(TheReaderWithstands, RandomTouches) {
  OurBook app;
  std::mt19937 generator(7);
  auto randomInt = [&](int from, int to) { return std::uniform_int_distribution(from, to)(generator); };
  const std::pair<int, int> favourites[] = {{20, 600}, {1000, 600}, {40, 40},  {302, 48}, {442, 48},
                                            {782, 48}, {984, 66},   {50, 634}, {974, 634}};
  for (int i = 0; i < 600; ++i) {
    auto [x, y] =
        randomInt(0, 2) ? std::pair(randomInt(0, 1023), randomInt(70, 683)) : favourites[randomInt(0, 8)];
    app.finger(randomInt(1, 2), i % 3 ? Phase::began : Phase::moved, x, y);
    app.advance(Ms(randomInt(0, 60)));
    app.finger(randomInt(1, 2), randomInt(0, 9) ? Phase::ended : Phase::cancelled,
               randomInt(0, 1) ? x : randomInt(0, 1023), y);
    if (i % 100 == 99) app.advance(2s);
    if (app.screen() != "Reader.simple_reader") app.run([] { goTo("Reader.simple_reader"); });
  }
  app.finger(1, Phase::ended, 0, 0);
  app.finger(2, Phase::ended, 0, 0);
  app.leave();
}

TEST(TheReaderWithstands, LongUse) {
  OurBook app;
  auto turn = [&](int pages) {  // returns the memory in use afterwards
    for (int i = 0; i < pages; ++i) {
      app.turn(i / 8 % 2 ? -1 : 1);
      if (i % 5 == 0) app.doubleTap(400, 300);
      if (i % 4 == 3) app.settle(100ms);
    }
    app.settle();  // until all pictures are decoded, however slow the machine is
    return app.run([](const Json&) -> Json { return memory(); }).get<double>();
  };
  const double before = turn(16), after = turn(200);
  EXPECT_LT(after, before + 20);  // 20 MB are a few decoded pages
  app.leave();
}
