#include "tests/support/app.h"

using namespace engine;

namespace {

std::string steps;

Module screen(const std::string& path, std::function<void()> whileCreating = {}) {
  auto step = [=](const char* name) { return [=] { steps += path + "." + name + " "; }; };
  return {path,          step("load"), [=] { step("create")(), whileCreating ? whileCreating() : void(); },
          step("enter"), step("exit"), step("destroy")};
}
std::string stepsOf(const std::function<void()>& act) {
  steps.clear();
  act();
  return steps;
}

}  // namespace

TEST(Screens, RunTheirStepsInOrder) {
  inApp([] {
    setModules({screen("menu"),
                screen("creator.page"),
                screen("door", [] { goTo("menu"); }),
                screen("broken", [] { throw std::runtime_error("no paper"); }),
                {"words", [] { steps += "words "; }}});
    struct {
      const char *path, *steps, *screen;
    } cases[] = {
        {"menu", "menu.load menu.create menu.enter ", "menu"},
        {"menu", "", "menu"},
        {"nowhere", "", "menu"},
        {"words", "", "menu"},  // not a screen
        {"creator.page", "menu.exit creator.page.load creator.page.create creator.page.enter menu.destroy ",
         "creator.page"},
        {"menu", "creator.page.exit menu.create menu.enter creator.page.destroy ", "menu"},
        {"creator.page", "menu.exit creator.page.create creator.page.enter menu.destroy ", "creator.page"},
        {"door",
         "creator.page.exit door.load door.create door.exit menu.create menu.enter door.destroy "
         "creator.page.destroy ",
         "menu"},
        {"broken", "menu.exit broken.load broken.create broken.enter menu.destroy ", "broken"},
    };
    for (auto& [path, expected, screen] : cases) {
      EXPECT_EQ(stepsOf([&] { goTo(path); }), expected) << path;
      EXPECT_EQ(currentScreen(), screen);
    }
    EXPECT_EQ(inside::takeErrors(), Texts{"no paper"});
    EXPECT_EQ(stepsOf([] { EXPECT_TRUE(load("words") && load("words")); }), "words ");
    EXPECT_FALSE(load("nowhere"));

    Module closed = screen("closed");
    closed.enter = [] { goTo("menu"); };
    setModules({screen("menu"), closed});
    goTo("menu");
    EXPECT_EQ(stepsOf([] { goTo("closed"); }),
              "menu.exit closed.load closed.create closed.exit menu.destroy menu.create menu.enter "
              "closed.destroy ");

    Module left = screen("left");
    left.exit = [] { goTo("menu"); };
    setModules({screen("menu"), screen("aim"), left});
    goTo("left");
    EXPECT_EQ(stepsOf([] { goTo("aim"); }), "menu.create menu.enter left.destroy ");
  });
}

TEST(Screens, ReceiveSystemEvents) {
  App app({.script = [] {
    onSystem([](SystemEvent event) { print("event " + std::to_string(int(event))); });
    print("script");
  }});
  app.suspend();
  app.resume();
  EXPECT_EQ(app.printed(), (Texts{"script", "event 0", "event 1", "event 2"}));
}
