// The search page over the home and the store.
#pragma once

#include "app/fields.h"

namespace app::Reader {

// `search` runs when `titleChoice` or `fullNameChoice` holds what was typed.
void showSearchPage(std::function<void()> search);
void removeSearchPage();
bool isSearchPageShown();
void runSearch();  // as by the OK button

}  // namespace app::Reader
