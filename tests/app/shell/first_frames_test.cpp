#include "engine/paint/surface.h"
#include "tests/app/stub_screens.h"
#include "tests/support/app.h"

using namespace engine;

// Here the app has no books, courses or network, so many screens have little to show. The test adds the
// screen "empty", which draws nothing at all. Even this screen must not be black.
TEST(Screens, AreNeverBlack) {
  App app;
  app.run([] {
    stubScreens({"empty"});
    auto screens = app::allModules();
    screens.push_back({.path = "empty", .create = [] {}});
    for (auto& module : screens) {
      if (!module.create) continue;
      goTo(module.path);
      const Pixels seen = screenPixels(0.1);
      const auto black = std::ranges::count_if(seen.rgba, [](auto pixel) { return pixel << 8 == 0; });
      EXPECT_LT(black, seen.rgba.size() / 50) << module.path;
    }
  });
}
