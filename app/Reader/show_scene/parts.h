// What the parts of the home share, and what its two forms differ in.
#pragma once

#include "app/Reader/ReaderMain.h"
#include "app/Reader/show_scene.h"

namespace app::Reader {

struct Category {
  std::string categoryvalue, categorydisplaystr;
  std::string icon;           // of assets/categories
  std::string categorytotal;  // " (12)", or "" for none
};

struct LanguagePickerLook {
  double width, height, listHeight;
  std::string invitation;  // as long as no language is chosen; "": all languages with their total
  bool isBold, hasBar, hasBox;
};

struct HomeForm {
  std::vector<KnownCategory> known;
  int pageSize;  // categories; 0: all stand on one page
  void (*draw)(const std::vector<Category>& categories, const Group& into);
  LanguagePickerLook languages;
};

// ---- The home (home.cpp) ----
void loadHome(const HomeForm& form);
void createHome(const HomeForm& form);
void exitHome();
void listenToKeys();  // on the desktop build

void openCategory(const std::string& value);  // in the store

// ---- The languages (languages.cpp) ----
// Stands in a group of its own; `chosen` runs when `languageChoice` has changed.
Group languagePicker(const LanguagePickerLook& look, std::function<void()> chosen);

}  // namespace app::Reader
