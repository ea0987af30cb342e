// The pager with its default look, which slides from page to page.
#include "app/controls/paging.h"

#include "tests/support/app.h"

using namespace engine;
using namespace inside;

namespace {

Texts tiles() {
  Texts shown;
  for (auto& object : allObjects())
    if (object.onScreen && object.content.starts_with("tile")) shown.push_back(object.content.substr(5));
  return shown;
}

bool hasArrow(const std::string& file) {
  return std::ranges::any_of(
      allObjects(), [&](auto& object) { return object.onScreen && object.content == "assets/" + file; });
}

}  // namespace

TEST(Pager, SlidesToTheNeighbouringPages) {
  inApp([] {
    int offset = 1, count = 20;
    std::string label;
    app::Pager pager;
    pager.open({.offset = &offset,
                .base = 1,
                .count = [&] { return count; },
                .draw =
                    [&](const Group& page, int first, bool) {
                      for (int i = first; i < std::min(first + 8, count); ++i)
                        text("tile " + std::to_string(i), {}).at(100 + 100 * (i - first), 200).into(page);
                    },
                .turned = [&] { label = pager.label(); }});
    EXPECT_EQ(tiles(), (Texts{"0", "1", "2", "3", "4", "5", "6", "7"}));
    EXPECT_EQ(label, "Page : 1/3");
    EXPECT_FALSE(hasArrow("prev.png"));

    inside::touch(990, 645);
    EXPECT_EQ(offset, 9);
    EXPECT_EQ(label, "Page : 2/3");
    inside::advance(750ms);
    EXPECT_GT(tiles().size(), 6u);  // halfway, some tiles of both pages are on the screen
    inside::touch(990, 645);        // ignored while the pages slide
    EXPECT_EQ(offset, 9);
    inside::advance(800ms);
    EXPECT_FALSE(pager.busy());
    EXPECT_EQ(tiles(), (Texts{"8", "9", "10", "11", "12", "13", "14", "15"}));

    inside::touch(990, 645);
    inside::advance(1600ms);
    EXPECT_EQ(tiles(), (Texts{"16", "17", "18", "19"}));
    EXPECT_FALSE(hasArrow("next.png"));
    inside::touch(30, 645);
    inside::advance(1600ms);
    EXPECT_EQ(tiles().front(), "8");

    // The pager is refreshed during a slide. Only three tiles are left, so it shows the first page at once.
    pager.turn(1);
    inside::advance(500ms);
    count = 3;
    pager.refresh();
    EXPECT_FALSE(pager.busy());
    EXPECT_EQ(offset, 1);
    EXPECT_EQ(tiles(), (Texts{"0", "1", "2"}));
    EXPECT_FALSE(hasArrow("next.png"));
    inside::advance(2s);
    EXPECT_EQ(tiles(), (Texts{"0", "1", "2"}));

    pager.remove();
    EXPECT_TRUE(tiles().empty());
  });
}
