// The two colour pickers: a palette with a few colours, and a square and a bar that offer every colour.
#include "app/controls/colorPicker.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

// The red, green, blue and alpha values of each chosen colour. The pickers call `take` in the app's process,
// so the test has to read `chosen` there, with `App::run`.
std::vector<double> chosen;
void take(Colour colour) { chosen.insert(chosen.end(), {colour.r, colour.g, colour.b, colour.a}); }

// Touches OK twice, as children do, and returns the colours that were chosen.
std::vector<double> pressOk(App& app) {
  app.touch("creator/ok_button.png");
  app.touch("creator/ok_button.png");
  app.advance(1s);
  EXPECT_FALSE(app.shows("creator/ok_button.png"));
  return app.run([] { return std::exchange(chosen, {}); });
}

}  // namespace

TEST(ColourPickers, OfferSwatchesOnAPalette) {
  App app;
  auto open = [&] {
    app.run([] { app::creator::colorPick::show(take, {0.3, 0.2, 0.1, 0.5}); });
    app.advance(1s);
  };
  open();
  EXPECT_EQ(pressOk(app), (std::vector{0.3, 0.2, 0.1, 0.5}));
  open();
  app.touch("orange");
  const auto [x, y] = std::pair(app.find("black").x, app.find("black").y);
  app.drag({{100, 60}, {x, y}});  // a finger that slides onto a swatch doesn't select it
  EXPECT_EQ(pressOk(app), (std::vector{1.0, 148 / 255.0, 0.0, 0.5}));
}

TEST(ColourPickers, KeepKeysFromThePageBehind) {
  App app;
  app.run([] { onKey([](const Key&) { return print("heard"), true; }); });
  app.run([] { app::Reader::colorPick::show(take); });
  app.advance(1s);
  app.key("right");
  EXPECT_FALSE(app.printed("heard"));
  app.touch("Reader/sketch_kit/ok_button.png");
  app.key("right");
  EXPECT_TRUE(app.printed("heard"));
}

TEST(ColourPickers, OfferEveryColourOfASquareAndABar) {
  constexpr double side = 273.6, left = 512 - 0.575 * side, top = 342 - 0.575 * side;
  App app;
  auto open = [&](std::vector<double> from) {
    app.run(
        [](std::vector<double> from) {
          app::creator::colorPicker::show(take, {from[0], from[1], from[2]});
        },
        from);
    app.advance(1s);
  };
  // The picker opens with the hue of the start colour. A touch on the position of its shade in the square
  // selects the same colour again.
  for (auto& start : std::vector<std::vector<double>>{{0.2, 0.5, 0.8},
                                                      {0.8, 0.5, 0.2},
                                                      {0.9, 0.1, 0.6},
                                                      {0.1, 0.7, 0.3},
                                                      {0.4, 0.6, 0.2},
                                                      {0.5, 0.1, 0.9},
                                                      {0.3, 0.3, 0.3}}) {
    open(start);
    const double most = std::ranges::max(start), least = std::ranges::min(start);
    app.touch(left + (most - least) / most * side, top + (1 - most) * side);
    const auto now = pressOk(app);
    ASSERT_EQ(now.size(), 4u);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(now[i], start[i], 0.001);
  }
  open({0, 0, 0});
  app.drag({{left + side / 2, top + side / 2}, {left - side, top - side}});
  EXPECT_EQ(pressOk(app), (std::vector{1.0, 1.0, 1.0, 1.0}));
  open({1, 0, 0});
  app.touch(left + 1.15 * side, top + side / 2);  // halfway down the bar
  EXPECT_EQ(pressOk(app), (std::vector{0.0, 1.0, 1.0, 1.0}));
}
