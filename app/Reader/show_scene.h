// The library's home: the store's categories with how many books each has in the chosen language. Two screens
// show them, as tiles and as a list; nothing leads to the list yet.
#pragma once

#include "app/fields.h"

namespace app::Reader {

struct KnownCategory {
  const char *value, *icon;
};
inline std::vector<KnownCategory> known_categories;  // of the home that was loaded last

void queryLanguagesOnce();      // how many books there are
void askLanguagesAgain();       // at the next visit: there was no answer
void queryLanguagesCallback();  // they are known now

namespace show_scene {

void load();
void create();
void exit();

}  // namespace show_scene

namespace show_scene_listview {

void load();
void create();
void exit();

}  // namespace show_scene_listview

}  // namespace app::Reader
