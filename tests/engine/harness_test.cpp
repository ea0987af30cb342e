#include "engine/stage/node.h"
#include "tests/support/app.h"

using namespace engine;

// A small app: a button that counts, a field, and two seconds of movement.
static void script() {
  static int presses = 0;
  text("0", {.size = 30}).at(100, 100).name("count");
  rectangle(100, 60).at(300, 300).name("button").onRelease([] {
    for (auto& object : Group(Object(&stage())).children())
      if (object.name() == "count") Text(object).text(std::to_string(++presses));
  });
  field({.placeholder = "Your name"}).at(600, 300);
  auto runner = circle(10).at(0, 600).name("runner");
  move(runner, {.x = 1000}, 2s);
}

TEST(Harness, TouchesTypesAndMovesTime) {
  App app({.script = script});
  app.touch("button");
  app.touch(300, 300);
  EXPECT_EQ(app.find("count").what, "2");
  app.fill("Your name", "Zoë");
  EXPECT_TRUE(app.shows("Zoë"));
  app.pass(1s);
  EXPECT_NEAR(app.find("runner").x, 500, 1e-6);
  app.pass(5s);
  EXPECT_EQ(app.find("runner").x, 1000);
  EXPECT_FALSE(app.find("nobody"));
}

TEST(Harness, RunsSeveralAppsAndStartsOneAgain) {
  auto save = [] {
    if (!writeFile(documents / "note.txt", fileExists(documents / "note.txt") ? "again" : "first"))
      print("lost");
  };
  App anna({.script = save}), ben({.script = [] { print("I am Ben"); }});
  EXPECT_EQ(anna.read("documents/note.txt"), "first");
  anna.kill();
  anna.start();
  EXPECT_EQ(anna.read("documents/note.txt"), "again");
  EXPECT_TRUE(ben.printed("I am Ben"));
  EXPECT_FALSE(ben.has("documents/note.txt"));
  EXPECT_EQ(anna.run([](const Json& in) -> Json { return in["a"].get<int>() + 1; }, {{"a", 4}}), 5);
}

TEST(Harness, LetsTheDiskFailOrTheProcessEndThere) {
  App app({.script = [] {}});
  auto save = [](const Json& in) -> Json { return writeFile(documents / "a.txt", in.get<std::string>()); };
  EXPECT_EQ(app.run(save, "old"), true);
  app.failOperation(1);
  EXPECT_EQ(app.run(save, "new"), false);
  app.dieAtOperation(2);
  app.run(save, "new");
  EXPECT_FALSE(app.running());
  EXPECT_EQ(app.read("documents/a.txt"), "old");
}
