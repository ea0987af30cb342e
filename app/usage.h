// Analytics, and the counters of how the app is used. Nothing of it leaves the device.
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

inline int perLaunchImpression = 0;  // adverts asked for since the last start or resume
void beginUsage();                   // at a start or resume
bool countUsage();  // at a suspend, in the app-global record; false: nothing has changed there

}  // namespace app
