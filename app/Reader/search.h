// The search page, which opens above the home screen and the store.
#pragma once

#include "app/globals.h"

namespace app::Reader {

// `search` is called after the input has been stored in `titleChoice` or `fullNameChoice`.
void showSearchPage(std::function<void()> search);
void removeSearchPage();
bool isSearchPageShown();
void runSearch();  // the same as the OK button

}  // namespace app::Reader
