// A group that is cached as one picture looks the same as an uncached one.
#include "tests/engine/stage/scene.h"

using namespace engine;

using GroupCache = Scene;

TEST_F(GroupCache, LooksTheSameAfterAnyChange) {
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(blue);
  Group all = group(), inner = group();
  all.clip(800, 500).at(440, 330);
  inner.into(all);
  for (int i = 0; i < 40; ++i)
    rectangle(90, 60)
        .at(i * 11 - 300, i * 7 - 200)
        .rotation(i * 9)
        .fill(i % 2 ? red : green)
        .alpha(0.6)
        .into(i % 3 ? all : inner);
  Object one = circle(30).at(0, 20);
  one.into(inner);

  struct Change {
    const char* what;
    std::function<void()> make;
  };
  for (auto& [what, make] : std::initializer_list<Change>{{"nothing", [] {}},
                                                          {"one moves", [&] { one.x(100); }},
                                                          {"a group in it fades", [&] { inner.alpha(0.4); }},
                                                          {"one comes", [&] { circle(50).into(inner); }},
                                                          {"all move", [&] { all.x(300).alpha(0.7); }},
                                                          {"one goes", [&] { one.remove(); }}})
    for (double scale : {1.0, 1.37}) {
      all.cacheAsPicture(true);
      look(scale);
      make();
      look(scale);
      const Pixels cached = std::exchange(seen, {});
      all.cacheAsPicture(false);
      look(scale);
      int most = 0;
      for (std::size_t i = 0; i < seen.rgba.size(); ++i)
        for (int shift : {0, 8, 16})
          most =
              std::max(most, std::abs(int(seen.rgba[i] >> shift & 255) - int(cached.rgba[i] >> shift & 255)));
      EXPECT_LE(most, 4) << what << " at " << scale;
    }
}
