#include "app/Reader/show_scene.h"

#include "app/Reader/show_scene/parts.h"
#include "app/look.h"

namespace app::Reader::show_scene {
namespace {

// Draws the tiles in rows of four. Each is a picture with the category's name on its lower edge.
void drawTiles(const std::vector<Category>& categories, const Group& into) {
  for (std::size_t i = 0; i < categories.size(); ++i) {
    auto& [value, shown, icon, count] = categories[i];
    const double x = 210 + 200 * double(i % 4), y = 140 + 180 * double(i / 4);
    ignoreAccidentalTaps(picture("assets/categories/" + icon + ".png", 140, 140))
        .at(x, y + 20)
        .name(value)
        .into(into)
        .onRelease([value = value] { openCategory(value); }, anywhere);
    roundedRectangle(156, 42, 12).fill(look::ink).stroke(white, 3).at(x, y + 85).into(into);
    text(shown + count, {.size = 16, .width = 146, .bold = true, .align = Align::centre})
        .at(x, y + 85)
        .into(into);
  }
}

const HomeLayout tiles{.known = {{"AnimatedBooks", "animatedbooks"},
                                 {"AnimalTales", "animaltales"},
                                 {"Action/Adventure", "action_adventure"},
                                 {"FairyTales", "fairytales"},
                                 {"MoralTales", "moraltales"},
                                 {"EarlyReading", "earlyreading"},
                                 {"FolkTales", "folktales"},
                                 {"HumorTales", "humortales"},
                                 {"MythologyTales", "mythologytales"},
                                 {"Sci-Fi", "scifi"},
                                 {"Jokes", "jokes"},
                                 {"Language", "language"},
                                 {"Puzzles", "puzzles"},
                                 {"Quotes", "quotes"},
                                 {"Riddles", "riddles"},
                                 {"Others", "others"},
                                 {"Math", "math"},
                                 {"Science", "science"}},
                       .pageSize = 12,
                       .draw = drawTiles,
                       .languages = {.width = 250,
                                     .height = 70,
                                     .listHeight = 250,
                                     .placeholder = "Select language",
                                     .isBold = true,
                                     .hasBar = true}};

}  // namespace

void load() { loadHome(tiles); }
void create() {
  createHome(tiles);
  listenToKeys();
}
void exit() { exitHome(); }

}  // namespace app::Reader::show_scene
