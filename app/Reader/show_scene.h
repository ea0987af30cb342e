// The library's home: the store's categories with how many books each has in the chosen language. Two screens
// show them, as tiles and as a list; nothing leads to the list yet.
#pragma once

namespace app::Reader {

void queryLanguagesOnce();  // how many books there are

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
