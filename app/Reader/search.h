// The search page, which opens above the home screen and the store.
#pragma once

#include "app/globals.h"

namespace app::Reader {

// Calls `search` when the user has entered a title or an author. The title is then in `titleChoice`, or the
// author in `fullNameChoice` (books.h).
void showSearchPage(std::function<void()> search);
void removeSearchPage();
bool isSearchPageShown();
void runSearch();  // the same as the OK button

}  // namespace app::Reader
