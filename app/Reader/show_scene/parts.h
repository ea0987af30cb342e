// The library's home screen has two layouts: as tiles and as a list. This file declares the code that both
// layouts share, and the options in which they differ.
#pragma once

#include "app/Reader/ReaderMain.h"
#include "app/Reader/show_scene.h"

namespace app::Reader {

struct Category {
  std::string categoryvalue, categorydisplaystr;
  std::string icon;           // name of its picture in assets/categories, without .png
  std::string categorytotal;  // its number of books, such as " (12)"; "" if it has none
};

struct LanguagePickerStyle {
  double width, height, listHeight;
  // Shown until the child chooses a language. If it is empty, the picker shows "All languages" and the number
  // of all books instead.
  std::string placeholder;
  bool isBold, hasBar, hasBox;
};

struct HomeLayout {
  std::vector<KnownCategory> known;
  int pageSize;  // categories per page; 0: all on one page
  void (*draw)(const std::vector<Category>& categories, const Group& into);
  LanguagePickerStyle languages;
};

// ---- The home screen (home.cpp) ----
void loadHome(const HomeLayout& layout);
void createHome(const HomeLayout& layout);
void exitHome();
// Handles keys in the desktop build. Escape closes the search page if it is open, and otherwise leaves the
// home screen. Enter starts the search if the search page is open.
void listenToKeys();

void openCategory(const std::string& value);  // opens the store page with the books of this category

// ---- The languages (languages.cpp) ----
// Returns the language picker in a group of its own. `chosen` is called after `languageChoice` has been set.
Group languagePicker(const LanguagePickerStyle& style, std::function<void()> chosen);

}  // namespace app::Reader
