#include "app/usage.h"

namespace app {
namespace {

// ---- Analytics: a log file on this device. When it is full, it is renamed, and a new one begins ----

const Path usageLog = caches / "analytics.log", previousLog = caches / "analytics.1.log";

void writeLog(const std::string& line) {
  constexpr std::uint64_t maxSize = 1 << 20;
  if (auto info = fileInfo(usageLog); info && info->size + line.size() > maxSize)
    renamePath(usageLog, previousLog);
  appendFile(usageLog, formatTime("%Y-%m-%d %H:%M:%S ") + line + "\n");
}

std::int64_t appLaunchTime = 0;

double total(const char* counter) { return numberAt(gAppGlobalData, counter).value_or(0); }

}  // namespace

void Analytics::enterScene(const std::string& screen) const { writeLog("screen " + screen); }
void Analytics::event(const std::string& category, const std::string& action, const std::string& label,
                      double value) const {
  writeLog("event " + category + " | " + action + " | " + label + " | " + formatNumber(value));
}

void startUsage() {
  analyticsTag = deviceName == "Android" || deviceName == "Amazon" ? "Android" : deviceName;
  ga.enterScene(analyticsTag + " App Launch");
}

void startUsageTimer() {
  appLaunchTime = unixTime();
  perLaunchImpression = 0;
}

bool updateUsageCounters() {
  std::int64_t time = unixTime() - appLaunchTime;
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
