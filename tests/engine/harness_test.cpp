#include <gtest/gtest-spi.h>

#include <csignal>

#include "tests/support/app.h"

using namespace engine;

// A small app: a button that counts, a field, and two seconds of movement.
static void script() {
  static int presses = 0;
  static Text count = text("0", {.size = 30}).at(100, 100).name("count");
  rectangle(100, 60).at(300, 300).name("button").onRelease([] { count.text(std::to_string(++presses)); });
  field({.placeholder = "Your name"}).at(600, 300);
  auto runner = circle(10).at(0, 600).name("runner");
  move(runner, {.x = 1000}, 2s);
}

TEST(Harness, TouchesTypesAndMovesTime) {
  App app({.script = script});
  app.touch("button");
  app.touch(300, 300);
  EXPECT_EQ(app.find("count").content, "2");
  app.fill("Your name", "Zoë");
  EXPECT_TRUE(app.shows("Zoë"));
  app.advance(1s);
  EXPECT_NEAR(app.find("runner").x, 500, 1e-6);
  app.advance(5s);
  EXPECT_EQ(app.find("runner").x, 1000);
  EXPECT_FALSE(app.find("nobody"));
  EXPECT_THROW(app.touch("nobody"), std::runtime_error);
}

TEST(Harness, SeesWhatAChildWouldSee) {
  App app({.script = [] {}});
  app.run([] {
    auto box = [](const char* name, double x, double y) {
      return rectangle(50, 50).at(x, y).name(name).onTouch([] {});
    };
    box("plain", 100, 100);
    box("hidden", 200, 100).hide();
    box("clear", 300, 100).alpha(0);
    box("outside", -100, 100);
    Group list = group().at(400, 0);
    list.clip(100, 200);
    box("cut off", 0, 150).into(list);
    box("labelled", 100, 300);
    text("Label").at(100, 300);
    box("under", 300, 300);
    rectangle(100, 100).at(300, 300).alpha(0.1).swallowTouches();
  });
  struct {
    const char* name;
    bool visible, shows, covered;
  } cases[] = {{"plain", true, true, false},    {"hidden", false, false, false},
               {"clear", true, false, false},   {"outside", true, false, false},
               {"cut off", true, false, false}, {"labelled", true, true, false},
               {"under", true, true, true}};
  for (auto& [name, visible, shows, covered] : cases) {
    ObjectSnapshot seen = app.find(name);
    EXPECT_TRUE(seen) << name;
    EXPECT_EQ(seen.visible, visible) << name;
    EXPECT_EQ(seen.onScreen, shows) << name;
    EXPECT_EQ(seen.covered, covered) << name;
  }
}

TEST(Harness, RunsSeveralAppsAndStartsOneAgain) {
  auto save = [] {
    if (!writeFile(documents / "note.txt", fileExists(documents / "note.txt") ? "again" : "first"))
      print("lost");
    onSystem([](SystemEvent event) {
      if (event == SystemEvent::exit)
        print("Goodbye"), (void)writeFile(documents / "end.txt", formatTime("%H:%M"));
    });
  };
  App anna({.script = save}), ben({.script = [] { print("I am Ben"); }});
  EXPECT_EQ(anna.read("documents/note.txt"), "first");
  anna.kill();
  anna.start();
  EXPECT_EQ(anna.read("documents/note.txt"), "again");
  EXPECT_FALSE(anna.has("documents/end.txt"));
  anna.end();
  EXPECT_EQ(anna.read("documents/end.txt"), "10:07");
  EXPECT_TRUE(ben.printed("I am Ben"));
  EXPECT_FALSE(ben.has("documents/note.txt"));
  EXPECT_EQ(ben.run([](int a, const std::string& b) { return b + std::to_string(a); }, 4, "x"), "x4");
}

// Each fault in the table has to fail the test that runs the app.
TEST(Harness, ReportsFailuresInTheApp) {
  struct {
    const char* what;
    void (*fault)();
    const char* said;
  } cases[] = {
      {"an expectation in the app", [] { EXPECT_EQ(1, 2); }, "within the app"},
      {"an error in a callback", [] { after(0ms, [] { throw std::runtime_error("no page"); }); }, "no page"},
      {"a signal", [] { std::raise(SIGKILL); }, "ended by a signal"},
#ifdef __SANITIZE_ADDRESS__
      {"a leak", [] { (void)std::make_unique<std::string>(99, 'x').release(); }, "ended with code"},
#endif
      {"an error at the very end", [] { onSystem([](SystemEvent) { throw std::runtime_error("late"); }); },
       "late"},
  };
  for (auto& [what, fault, said] : cases) {
    testing::TestPartResultArray results;
    std::string thrown;
    std::optional<App> app(std::in_place, AppOptions{.script = [] {}});
    {
      testing::ScopedFakeTestPartResultReporter reporter(
          testing::ScopedFakeTestPartResultReporter::INTERCEPT_ONLY_CURRENT_THREAD, &results);
      try {
        app->run(fault);
        app->advance(20ms);
      } catch (const std::exception& error) {
        thrown = error.what();
      }
      app.reset();
    }
    for (int i = 0; i < results.size(); ++i) thrown += results.GetTestPartResult(i).message();
    EXPECT_NE(thrown.find(said), std::string::npos) << what << ": " << thrown;
  }
}

TEST(Harness, InjectsFaults) {
  App app({.script = [] {}});
  auto save = [](const std::string& words) { return writeFile(documents / "a.txt", words); };
  EXPECT_TRUE(app.run(save, "old"));
  app.failDiskOperation(1);
  EXPECT_FALSE(app.run(save, "new"));
  app.dieAtDiskOperation(2);
  app.run(save, "new");
  EXPECT_FALSE(app.running());
  EXPECT_EQ(app.read("documents/a.txt"), "old");

  app.start();
  app.dieAtDiskOperation(99);
  app.clearDiskFault();
  EXPECT_THROW(app.run([] { std::raise(SIGKILL); }), std::runtime_error);  // nobody has announced this one

  app.start();
  const int before = app.diskOperations();
  EXPECT_TRUE(app.run(save, "new"));
  const int changes = app.diskOperations() - before;
  int checks = 0;
  withEveryDiskFault(
      {.script = [] {}}, [&](App& app) { app.run(save, "old"); }, [&](App& app) { app.run(save, "new"); },
      [&](App& app) {
        auto words = app.read("documents/a.txt");
        EXPECT_TRUE(words == "old" || words == "new") << words;
        ++checks;
      });
  // There are two kinds of faults: a change to the disk fails, or the app dies at it. For each kind, there is
  // one check for every change, and one after a run without a fault.
  EXPECT_EQ(checks, 2 * (changes + 1));
}
