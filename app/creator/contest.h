// The contests of the app's maker: a poster that offers a template book, later a poster with the winners, and
// pages of the maker's website.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Shows the current contest, and first fetches it from the service unless `isContestKnown`.
void showContest();
void closeContest();
// True if the service has returned a contest since the project page was opened.
inline bool isContestKnown = false;

void webDisplay(const std::string& address);

}  // namespace app::creator
