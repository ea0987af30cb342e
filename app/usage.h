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

void startUsage();  // sets `analyticsTag` and logs the launch; call once at startup

inline int perLaunchImpression = 0;  // how often a book recommendation was due since the last start or resume
void startUsageTimer();              // call at a start or resume
// Adds the usage since the last start or resume to `gAppGlobalData`, which the caller then has to save.
// Returns false if nothing has changed. Call at a suspend.
bool updateUsageCounters();

}  // namespace app
