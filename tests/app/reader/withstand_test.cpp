// What the reader must withstand: damaged books, impatient children, and long afternoons.
#include <malloc.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "tests/app/reader/book.h"
#include "tests/support/folder.h"

using namespace engine;

namespace {

// As the store serves it.
Bytes ourBook() {
  auto built = builtFolder();
  std::ifstream archive(built / "world/web/VYP/books/The_Slow_Way_to_the_Sea.zip", std::ios::binary);
  return {std::istreambuf_iterator<char>(archive), {}};
}

struct OurBook : Reading {
  OurBook() : Reading({{"coordinates.xml", square}}) {
    run([] { goTo("topic_contents_layout"); });
    write("caches/book.zip", ourBook());
    run([] { unzip(caches / "book.zip", caches / "", [](bool isError) { EXPECT_FALSE(isError); }); });
    settle();
    pass(20s);
    atRest = things();
    run([] {
      app::folderName = "The_Slow_Way_to_the_Sea";
      goTo("Reader.simple_reader");
    });
  }
  // What is there while no book is open: objects, sounds, and whether something is due.
  Json things() {
    return {all().size(), sounds(), run([](const Json&) -> Json { return untilDue().has_value(); })};
  }
  void leave() {
    run([] { goTo("topic_contents_layout"); });
    pass(20s);
    EXPECT_EQ(things(), atRest);
  }
  Json atRest;
};

// What the app uses, in megabytes. What lies ready to be used again differs from run to run.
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
      {{"coordinates.xml", square}, {"output.xml", story.substr(0, 90)}},
      {{"coordinates.xml", square},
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
      app.pass(1s);
      app.doubleTap(171, 1);
      app.turn(3);
      app.pass(3s);
      app.errors();  // a character that can't be read is told
      while (!app.alerts().empty()) app.pressAlert("OK");
      for (auto& seen : app.all())
        EXPECT_TRUE(std::isfinite(seen.x) && std::isfinite(seen.xScale)) << seen.name;
      app.touch("Reader/assets/home.png");
      app.pass(100ms);
      EXPECT_EQ(app.screen(), "topic_contents_layout");
    }
}

TEST(TheReaderWithstands, AChildThatTouchesEverything) {
  OurBook app;
  std::mt19937 chance(7);
  auto among = [&](int from, int to) { return std::uniform_int_distribution(from, to)(chance); };
  const std::pair<int, int> favourites[] = {{20, 600}, {1000, 600}, {40, 40},  {302, 48}, {442, 48},
                                            {782, 48}, {984, 66},   {50, 634}, {974, 634}};
  for (int i = 0; i < 600; ++i) {
    auto [x, y] = among(0, 2) ? std::pair(among(0, 1023), among(70, 683)) : favourites[among(0, 8)];
    app.finger(among(1, 2), i % 3 ? Phase::began : Phase::moved, x, y);
    app.pass(Ms(among(0, 60)));
    app.finger(among(1, 2), among(0, 9) ? Phase::ended : Phase::cancelled, among(0, 1) ? x : among(0, 1023),
               y);
    if (i % 100 == 99) app.pass(2s);
    if (app.screen() != "Reader.simple_reader") app.run([] { goTo("Reader.simple_reader"); });
  }
  app.finger(1, Phase::ended, 0, 0);
  app.finger(2, Phase::ended, 0, 0);
  app.leave();
}

TEST(TheReaderWithstands, ALongAfternoon) {
  OurBook app;
  auto turn = [&](int pages) {  // gives the megabytes that the app then takes
    for (int i = 0; i < pages; ++i) {
      app.turn(i / 8 % 2 ? -1 : 1);
      if (i % 5 == 0) app.doubleTap(400, 300);
      if (i % 4 == 3) app.settle(100ms);
    }
    app.settle();  // all that is made ready beside counts, however quick the machine is
    return app.run([](const Json&) -> Json { return memory(); }).get<double>();
  };
  const double before = turn(16), after = turn(200);
  EXPECT_LT(after, before + 20);  // a few decoded pages
  app.leave();
}
