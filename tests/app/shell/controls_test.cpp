// Tables and drop-down lists.
#include "app/controls/drop_down.h"
#include "app/controls/table.h"
#include "tests/support/app.h"

using namespace engine;

TEST(Table, ShowsASignIfMoreRowsFollow) {
  inApp([] {
    auto shows = [] {
      for (auto& object : inside::allObjects())
        if (object.content == "assets/more_below.png") return object.onScreen;
      return false;
    };
    for (int rows : {2, 9}) {
      app::Table list({.view = {.width = 300, .height = 150, .room = 40}, .columns = {{0, 300}}});
      list.anchor(topLeft).at(100, 100);
      for (int i = 1; i <= rows; ++i) list.add({{.text = "Class " + std::to_string(i)}});
      inside::advance(50ms);
      EXPECT_EQ(shows(), rows > 2);
      for (int pages = 0; pages < 3; ++pages) {
        inside::touch(350, 240);  // the sign, while it is visible
        inside::advance(500ms);
      }
      EXPECT_FALSE(shows());
      list.remove();
    }
  });
}

TEST(Table, HasItsSignBetweenTheColumns) {
  inApp([] {
    app::Table list({.view = {.width = 600, .height = 150}, .columns = {{0, 350}, {450, 150}}});
    list.anchor(topLeft).at(100, 100);
    for (int i = 1; i < 9; ++i) list.add({{.text = "A class with a long name"}, {.text = "SUN7"}});
    inside::advance(50ms);
    for (auto& object : inside::allObjects())
      if (object.content == "assets/more_below.png") {
        EXPECT_GE(object.bounds.left, 450);
        EXPECT_LE(object.bounds.right, 550);
      }
  });
}

TEST(DropDown, ShowsAllItsRowsAtAnyPosition) {
  inApp([] {
    const std::vector<std::string> rows{"one", "two", "three", "four", "five"};
    for (double y : {100., 600.}) {
      const app::DropDown box = app::dropDown({.x = 500, .y = y, .listHeight = 250}, "How many?", rows);
      inside::touch(500, y);
      int shown = 0;
      for (auto& object : inside::allObjects())
        if (std::ranges::count(rows, object.content) && object.onScreen &&
            object.bounds.bottom < canvasHeight)
          ++shown;
      EXPECT_EQ(shown, 5) << y;
      box.remove();
    }
  });
}

TEST(DropDown, SelectsNothingOnADoubleTap) {
  inApp([] {
    const app::DropDown box =
        app::dropDown({.x = 500, .y = 100, .listHeight = 250}, "How many?", {"one", "two", "three"});
    for (int i = 0; i < 2; ++i) inside::touch(500, 100);
    EXPECT_EQ(box.text(), "How many?");
    inside::advance(1s);
    inside::touch(500, 100);
    EXPECT_EQ(box.text(), "one");
  });
}

TEST(DropDown, ClosesBeforeItsPageOnTheBackKey) {
  inApp([] {
    int heard = 0;
    onKey([&](const Key&) { return ++heard, true; });
    app::dropDown({.x = 500, .y = 100, .listHeight = 250}, "How many?", {"one", "two"});
    inside::touch(500, 100);
    inside::press({.name = "escape"});
    EXPECT_EQ(heard, 0);
    for (auto& object : inside::allObjects()) EXPECT_FALSE(object.onScreen && object.content == "one");
    inside::press({.name = "escape"});
    EXPECT_EQ(heard, 2);  // down and up
  });
}
