#include "engine/stage/node.h"
#include "tests/support/app.h"

using namespace engine;

static Texts order() {
  Texts names;
  for (auto& seen : inside::allObjects()) names.push_back(seen.name);
  return names;
}

TEST(Stage, HandlesAreAlwaysSafe) {
  inApp([] {
    Group page = group().at(3, 4);
    Object part = rectangle(10, 20).at(0.1, 1e-17).name("part").into(page), none, same = part;
    EXPECT_EQ(part.x(), 0.1);  // bit for bit
    EXPECT_EQ(part.y(), 1e-17);
    bool atRemoval = false;
    part.node()->atRemoval.push_back([&] { atRemoval = same.exists(); });
    page.remove();
    page.remove();
    EXPECT_TRUE(atRemoval);
    EXPECT_FALSE(part || same || page || none);
    part.at(8, 9).size(1, 1).show().toFront().floating().into(group()).remove();
    part.onTouch([] {}).fill(black);
    move(part, {.x = 5});
    inside::advance(1s);
    EXPECT_EQ(part.x(), 0.1);
    EXPECT_EQ(part.width(), 10);
    EXPECT_EQ(part, same);
    none.at(1, 2).remove();
    EXPECT_EQ(none.x(), 0);

    Object missing = picture("no/such.png").at(5, 6);
    EXPECT_TRUE(missing.exists());
    EXPECT_FALSE(missing.loaded());
    EXPECT_EQ(missing.width(), 0);
    EXPECT_EQ(missing.x(), 5);
  });
}

TEST(Stage, ObjectsHaveAZOrder) {
  inApp([] {
    auto toast = rectangle(1, 1).name("toast").floating();
    auto a = rectangle(1, 1).name("a"), b = rectangle(1, 1).name("b");
    Group page = group().name("page");
    auto c = rectangle(1, 1).name("c").into(page), d = rectangle(1, 1).name("d").into(page);
    EXPECT_EQ(order(), (Texts{"a", "b", "page", "c", "d", "toast"}));
    a.toFront();
    d.toBack();
    EXPECT_EQ(order(), (Texts{"b", "page", "d", "c", "a", "toast"}));
    b.at(5, 5).into(page);
    EXPECT_EQ(b.x(), 5);
    page.toFront();
    page.into(page);  // does nothing
    EXPECT_EQ(order(), (Texts{"a", "page", "d", "c", "b", "toast"}));
    EXPECT_EQ(b.parent(), page);
    EXPECT_FALSE(a.parent());
  });
}

TEST(Stage, BoundsContainWhatIsDrawn) {
  inApp([] {
    auto box = [] { return rectangle(40, 20).at(100, 100); };
    struct {
      const char* what;
      Object object;
      Box bounds;
    } cases[] = {
        {"about its centre", box(), {80, 90, 120, 110}},
        {"about its corner", box().anchor(topLeft), {100, 100, 140, 120}},
        {"scaled and mirrored", box().anchor(topLeft).scale(-2, 1), {20, 100, 100, 120}},
        {"turned clockwise", box().anchor(topLeft).rotation(90), {80, 100, 100, 140}},
        {"in a group", box().into(group().at(10, 0).scale(2)), {170, 180, 250, 220}},
        {"an empty group", group().at(7, 8), {7, 8, 7, 8}},
    };
    for (auto& [what, object, bounds] : cases) {
      Box seen = object.bounds();
      EXPECT_NEAR(seen.left, bounds.left, 1e-9) << what;
      EXPECT_NEAR(seen.top, bounds.top, 1e-9) << what;
      EXPECT_NEAR(seen.right, bounds.right, 1e-9) << what;
      EXPECT_NEAR(seen.bottom, bounds.bottom, 1e-9) << what;
    }
    Group page = group().at(50, 50);
    auto shown = rectangle(10, 10).into(page), hidden = rectangle(500, 500).into(page).hide();
    text("").at(-40, 0).into(page);
    EXPECT_EQ(page.bounds(), (Box{45, 45, 55, 55}));
    hidden.show();
    page.clip(100, 60);
    EXPECT_EQ(page.bounds(), (Box{0, 20, 100, 80}));
    EXPECT_EQ(page.toCanvas(1, 2), std::pair(51.0, 52.0));
    EXPECT_EQ(shown.fromCanvas(50, 50), std::pair(5.0, 5.0));
  });
}

TEST(Stage, OnlyVisibleChangesAreRepainted) {
  inApp([] {
    Group page = group();
    auto box = rectangle(10, 10).into(page);
    auto changes = [&](const std::function<void()>& act) {
      takeChanged();
      act();
      return takeChanged();
    };
    EXPECT_TRUE(changes([&] { box.x(5); }));
    EXPECT_FALSE(changes([&] { box.x(5); }));
    EXPECT_TRUE(changes([&] { page.hide(); }));
    EXPECT_FALSE(changes([&] { box.x(6).alpha(0.5); }));
    EXPECT_TRUE(changes([&] { page.show(); }));
    EXPECT_TRUE(changes([&] { box.remove(); }));
    EXPECT_FALSE(changes([&] { inside::advance(1s); }));
  });
}
