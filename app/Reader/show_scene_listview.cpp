// The library's home screen, with its categories in a list with two columns.
#include "app/Reader/recommendation.h"
#include "app/Reader/show_scene/parts.h"
#include "app/look.h"
#include "app/usage.h"

namespace app::Reader::show_scene_listview {
namespace {

void drawRows(const std::vector<Category>& categories, const Group& into) {
  if (categories.empty()) return;
  roundedRectangle(1008, 570, 24).at(centreX, 400).alpha(0.88).into(into);
  Scroll list = scrollView({.width = 1000, .height = 550, .bar = true, .room = 60});
  list.anchor(topLeft).at(12, 122).into(into);
  for (std::size_t i = 0; i < categories.size(); ++i) {
    auto& [value, shown, icon, count] = categories[i];
    const double x = i % 2 ? 512 : 10, y = 30 + 70 * double(i / 2);
    Object symbol = picture("assets/categories/" + icon + ".png", 50, 50).anchor(left).at(x, y);
    Object name = text(shown + count, {.size = 30, .colour = look::ink}).anchor(left).at(x + 60, y);
    for (auto part : {symbol, name})
      list.onRelease(ignoreAccidentalTaps(part.name(value).into(list.content())),
                     [value = value] { openCategory(value); });
    if (i % 2) line(0, y + 35, 990, y + 35).stroke(grey(0, 0.3), 2).into(list.content());
  }
}

const HomeLayout rows{.known = {{"EarlyReading", "earlyreading"},
                                {"AnimalTales", "animaltales"},
                                {"FairyTales", "fairytales"},
                                {"MoralTales", "moraltales"},
                                {"FolkTales", "folktales"},
                                {"HumorTales", "humortales"},
                                {"Jokes", "jokes"},
                                {"Riddles", "riddles"},
                                {"Action/Adventure", "action_adventure"},
                                {"MythologyTales", "mythologytales"},
                                {"Sci-Fi", "scifi"},
                                {"Language", "language"},
                                {"Quotes", "quotes"},
                                {"Science", "science"},
                                {"Math", "math"},
                                {"Others", "others"}},
                      .pageSize = 0,
                      .draw = drawRows,
                      .languages = {.width = 350, .height = 60, .listHeight = 150, .hasBox = true}};

}  // namespace

void load() { loadHome(rows); }
void create() {
  ga.enterScene(analyticsTag + " Categories Scene");
  createHome(rows);
  if (course::output == wholeLibrary) showAd("Kidoz");
}
void exit() { exitHome(); }

}  // namespace app::Reader::show_scene_listview
