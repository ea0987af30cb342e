#include "app/modules.h"
#include "engine/paint/surface.h"
#include "tests/support/app.h"

using namespace engine;

// Also where no book, no course and no network is there: whatever has led to a screen may be gone.
TEST(Screens, BeginInTheLight) {
  App app;
  app.run([] {
    for (auto& module : app::allModules()) {
      if (!module.create) continue;
      goTo(module.path);
      const Pixels seen = screenPixels(0.1);
      const auto black = std::ranges::count_if(seen.rgba, [](auto pixel) { return pixel << 8 == 0; });
      EXPECT_LT(black, seen.rgba.size() / 50) << module.path;
    }
  });
}
