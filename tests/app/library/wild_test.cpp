// A child who touches whatever shows, at once and everywhere, while the network comes and goes and the app is
// ended.
#include "tests/app/library/store.h"

using namespace engine;

namespace {

// Touches buttons and books; now and then it swipes or waits.
void goWild(int touches) {
  for (int i = 0; i < touches; ++i) {
    if (!currentScreen().starts_with("Reader.")) {
      app::output = app::wholeLibrary;
      goTo("Reader.ReaderMain");
    }
    auto all = inside::look();
    std::erase_if(all, [](const Seen& seen) {
      return !seen.shows || seen.covered || seen.width > 600 ||
             seen.what.find("assets/") == std::string::npos;
    });
    const double x = random(0, 1023), y = random(0, 683);
    const int what = random(1, 10);
    if (what == 1 || all.empty()) {
      inside::drag({{x, y}, {random(0, 1023), random(0, 683)}}, 100ms);
    } else {
      const Box& box = all[random(0, int(all.size()) - 1)].bounds;
      inside::touch((box.left + box.right) / 2, (box.top + box.bottom) / 2);
    }
    runPosted();
    inside::pass(Ms(random(0, 1) ? 10 : 400));
    if (waitForPosted(Ms(random(0, 10)))) runPosted();
  }
}

}  // namespace

TEST(Library, WithstandsAWildChild) {
  std::vector<Offer> books;
  for (int i = 0; i < 120; ++i) books.push_back(book("b" + std::to_string(i), {{"downloadCount", 200 - i}}));
  Store store(books, {{"b3", "no archive"}});
  Child app(store);
  const char* minutes = std::getenv("WILD_MINUTES");  // the more the wilder
  const int rounds = minutes ? 20 * std::atoi(minutes) : 12;
  for (int i = 0; i < rounds; ++i) {
    SCOPED_TRACE(i);
    static constexpr const char* troubles[] = {"", "503", "wait", "garbage", "cut", ""};
    const std::string how = troubles[i % std::size(troubles)];
    if (how.empty())
      store.cloud.heal();
    else
      store.cloud.fail({{.service = "web", .how = how}});
    app.run([](int round) { seedRandom(round), goWild(100); }, i);
    if (i % 4 == 3) {
      app.kill();
      app.start();
    }
    app.run([] {
      for (auto& row : app::StorymintGlobalDb.rows("SELECT * FROM MyLibrary WHERE status = 'DOWNLOADED'"))
        for (auto file : {"coordinates.xml", "pages/page0.png", "pages/page1.png"})
          EXPECT_TRUE(fileExists(caches / row["objectId"] / file)) << row["objectId"];
    });
  }

  // Nothing is left behind, and all works again.
  store.cloud.heal();
  app.settle();
  app.run([] { goTo("menu"); });
  app.settle(10s);
  const auto left = app.all().size();
  app.openLibrary();
  app.openCategory("AnimalTales");
  EXPECT_EQ(app.books().size(), 8u);
  app.run([] { goTo("menu"); });
  app.settle(10s);
  EXPECT_EQ(app.all().size(), left);
  EXPECT_LT(left, 30u);
}
