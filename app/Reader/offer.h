// A card that offers another book, where other apps would show an advert.
#pragma once

#include "app/fields.h"

namespace app {

// Shows the card at most once in the interval that the service sets. "Kidoz" names a banner that no longer
// exists.
void showAd(const std::string& kind = "Admob");
void hideKidozAd();

}  // namespace app
