// Analytics and usage counters. All of it stays on the device.
#pragma once

#include "app/globals.h"

namespace app {

struct Analytics {
  void enterScene(const std::string& screen) const;
  void event(const std::string& category, const std::string& action, const std::string& label,
             double value) const;
};
inline const Analytics ga;
inline std::string analyticsTag;  // prefix for names of screens and events

void startUsage();  // call once, when the title page loads

inline int perLaunchImpression = 0;  // ads requested since the last start or resume
void startUsageTimer();              // call at a start or resume
// Call at a suspend. Updates the app-global record, and returns false if nothing has changed.
bool updateUsageCounters();

}  // namespace app
