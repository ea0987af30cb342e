// The library's home screen: the store's categories with their number of books in the chosen language. It
// exists in two layouts, as tiles and as a list; no button leads to the list yet.
#pragma once

namespace app::Reader {

void queryLanguagesDaily();  // loads the number of books in each language, once a day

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
