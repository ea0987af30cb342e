// Random touches on the library's pictures, while the network fails now and then and the app is killed.
#include "tests/app/wild.h"
#include "tests/app/library/store.h"

using namespace engine;

namespace {

// Runs inside the app. A touch can lead out of the library, so before each touch this returns to
// the library's main screen if needed.
void touchRandomly(int touches) {
  for (int i = 0; i < touches; ++i) {
    if (!currentScreen().starts_with("Reader.")) {
      app::course::output = app::wholeLibrary;
      goTo("Reader.ReaderMain");
    }
    touchSomething("assets/");
  }
}

}  // namespace

TEST(Library, WithstandsRandomTouches) {
  std::vector<BookRecord> books;
  for (int i = 0; i < 120; ++i) books.push_back(book("b" + std::to_string(i), {{"downloadCount", 200 - i}}));
  // The first eight books, b0 to b7, get packages, but the bytes for b3 are no archive, so its
  // download can't be unpacked.
  Store store(books, {{"b3", "no archive"}});
  Child app(store);
  const char* minutes = std::getenv("WILD_MINUTES");  // a longer run finds more
  // Twelve rounds go through the six entries of `faults` twice.
  const int rounds = minutes ? 20 * std::atoi(minutes) : 12;
  for (int i = 0; i < rounds; ++i) {
    SCOPED_TRACE(i);
    static constexpr const char* faults[] = {"", "503", "wait", "garbage", "cut", ""};
    const std::string how = faults[i % std::size(faults)];
    if (how.empty())
      store.cloud.heal();
    else
      store.cloud.fail({{.service = "web", .how = how}});
    // The round is the seed, so the trace of a failure tells which random numbers to repeat.
    app.run([](int round) { seedRandom(round), touchRandomly(100); }, i);
    if (i % 4 == 3) {
      app.kill();
      app.start();
    }
    // Even after cut replies and a kill, a book may be marked as downloaded only if its files are
    // in place.
    app.run([] {
      for (auto& row : app::StorymintGlobalDb.rows("SELECT * FROM MyLibrary WHERE status = 'DOWNLOADED'"))
        for (auto file : {"coordinates.xml", "pages/page0.png", "pages/page1.png"})
          EXPECT_TRUE(fileExists(caches / row["objectId"] / file)) << row["objectId"];
    });
  }

  // No objects are left over, and the library works again.
  store.cloud.heal();
  app.settle();
  app.run([] { goTo("menu"); });
  app.settle(10s);
  // The baseline: a visit to the library must leave the menu with exactly as many objects as
  // before.
  const auto left = app.findAll().size();
  app.openLibrary();
  app.openCategory("AnimalTales");
  EXPECT_EQ(app.books().size(), 8u);
  app.run([] { goTo("menu"); });
  app.settle(10s);
  EXPECT_EQ(app.findAll().size(), left);
  EXPECT_LT(left, 30u);
}
