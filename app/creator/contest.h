// The maker's contests: a poster that gives a begun book, later the winners, and pages of the maker's
// website.
#pragma once

#include "app/fields.h"

namespace app::creator {

// Asks the service once a visit, and later shows what is known.
void showContest();
void closeContest();
inline bool isContestKnown = false;  // in this visit

void webDisplay(const std::string& address);

}  // namespace app::creator
