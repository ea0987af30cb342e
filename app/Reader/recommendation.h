// A card that recommends another book, where other apps would show an advert.
#pragma once

#include "app/globals.h"

namespace app {

// Shows the card at most once per interval that the service sets, and at most every 20 minutes. "Kidoz" shows
// nothing: it names a banner that no longer exists.
void showAd(const std::string& kind = "Admob");
void hideKidozAd();

}  // namespace app
