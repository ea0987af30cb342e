#include "app/usage.h"

namespace app {
namespace {

// ---- Analytics: a log on this device, and the one before it ----

const Path usageLog = caches / "analytics.log", olderLog = caches / "analytics.1.log";

void note(const std::string& line) {
  constexpr std::uint64_t largest = 1 << 20;
  if (auto info = fileInfo(usageLog); info && info->size + line.size() > largest)
    renamePath(usageLog, olderLog);
  appendFile(usageLog, timeText("%Y-%m-%d %H:%M:%S ") + line + "\n");
}

std::int64_t appLaunchTime = 0;

double total(const char* counter) { return numberAt(gAppGlobalData, counter).value_or(0); }

}  // namespace

void Analytics::enterScene(const std::string& screen) const { note("screen " + screen); }
void Analytics::event(const std::string& category, const std::string& action, const std::string& label,
                      double value) const {
  note("event " + category + " | " + action + " | " + label + " | " + numberText(value));
}

void startUsage() {
  analyticsTag = deviceName == "Android" || deviceName == "Amazon" ? "Android" : deviceName;
  ga.enterScene(analyticsTag + " App Launch");
}

void beginUsage() {
  appLaunchTime = clockTime();
  perLaunchImpression = 0;
}

bool countUsage() {
  std::int64_t time = clockTime() - appLaunchTime;
  if (time <= 0 || !gAppGlobalData.is_object()) return false;
  double counter = total("appLaunchCounter") + 1;
  gAppGlobalData["appLaunchCounter"] = counter;
  const std::string usage = analyticsTag + " App Usage";
  ga.event(usage, "Lifetime Duration", "On", total("lifeTimeDuration") + counter * time);
  ga.event(usage, "Lifetime Impression", "On", total("lifeTimeImpressions") + counter * perLaunchImpression);
  ga.event(usage, "Per Launch Duration", "On", time);
  gAppGlobalData["lifeTimeDuration"] = total("lifeTimeDuration") + time;
  gAppGlobalData["lifeTimeImpressions"] = total("lifeTimeImpressions") + perLaunchImpression;
  return true;
}

}  // namespace app
