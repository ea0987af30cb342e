// Analytics, adverts, and the counters of how the app is used. Nothing of it leaves the device.
#pragma once

#include "app/fields.h"

namespace app {

struct Analytics {
  void enterScene(const std::string& screen) const;
  void event(const std::string& category, const std::string& action, const std::string& label,
             double value) const;
};
inline const Analytics ga;
inline std::string analyticsTag;  // heads the names of screens and events

void startUsage();  // once, when the title menu loads

// Shows a house card at most once in the interval that the service sets. "Kidoz" names a banner that no
// longer exists.
void showAd(const std::string& kind = "Admob");
void hideKidozAd();

}  // namespace app
