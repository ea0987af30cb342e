// What pages are put together from.
#include "app/controls/table.h"
#include "tests/support/app.h"

using namespace engine;

TEST(Table, TellsThatMoreRowsFollow) {
  inApp([] {
    auto shows = [] {
      for (auto& seen : inside::look())
        if (seen.what == "assets/more_below.png") return seen.shows;
      return false;
    };
    for (int rows : {2, 9}) {
      app::Table list({.view = {.width = 300, .height = 150, .room = 40}, .columns = {{0, 300}}});
      list.anchor(topLeft).at(100, 100);
      for (int i = 1; i <= rows; ++i) list.add({{.text = "Class " + std::to_string(i)}});
      inside::pass(50ms);
      EXPECT_EQ(shows(), rows > 2);
      for (int pages = 0; pages < 3; ++pages) {
        inside::touch(350, 240);  // the sign, as long as it is there
        inside::pass(500ms);
      }
      EXPECT_FALSE(shows());
      list.remove();
    }
  });
}
