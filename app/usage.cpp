#include "app/usage.h"

#include <cmath>

#include "app/Reader/store_main.h"
#include "app/databases.h"
#include "app/parse/parsehandler.h"
#include "app/session.h"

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
int perLaunchImpression = 0;

double total(const char* counter) { return numberAt(gAppGlobalData, counter).value_or(0); }

void suspended() {
  std::int64_t time = clockTime() - appLaunchTime;
  if (time <= 0 || !gAppGlobalData.is_object()) return;
  double counter = total("appLaunchCounter") + 1;
  gAppGlobalData["appLaunchCounter"] = counter;
  const std::string usage = analyticsTag + " App Usage";
  ga.event(usage, "Lifetime Duration", "On", total("lifeTimeDuration") + counter * time);
  ga.event(usage, "Lifetime Impression", "On", total("lifeTimeImpressions") + counter * perLaunchImpression);
  ga.event(usage, "Per Launch Duration", "On", time);
  gAppGlobalData["lifeTimeDuration"] = total("lifeTimeDuration") + time;
  gAppGlobalData["lifeTimeImpressions"] = total("lifeTimeImpressions") + perLaunchImpression;
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

void happened(SystemEvent event) {
  if (event == SystemEvent::start || event == SystemEvent::resume) {
    appLaunchTime = clockTime();
    perLaunchImpression = 0;
    if (event == SystemEvent::resume)
      if (auto record = parseHandlerPBF->loadAppGlobalData()) gAppGlobalData = *record;
  } else if (event == SystemEvent::suspend) {
    suspended();
  } else {
    closeDatabases();
  }
}

std::int64_t lastShown = 0;  // an advert

}  // namespace

void Analytics::enterScene(const std::string& screen) const { note("screen " + screen); }
void Analytics::event(const std::string& category, const std::string& action, const std::string& label,
                      double value) const {
  note("event " + category + " | " + action + " | " + label + " | " + numberText(value));
}

void startUsage() {
  analyticsTag = deviceName == "Android" || deviceName == "Amazon" ? "Android" : deviceName;
  ga.enterScene(analyticsTag + " App Launch");
  onSystem(happened);
}

void hideKidozAd() {}

void showAd(const std::string& kind) {
  if (!loadRecords()) return;
  if (kind != "Admob") return hideKidozAd();

  auto pause = numberAt(gAppGlobalData, "admobAdPollFreq");
  if (!pause || std::abs(clockTime() - lastShown) < *pause || platform().simulator) return;
  // No advertising service serves this app.
  if (deviceName != "Win32" && Reader::offerBook()) lastShown = clockTime();
  ++perLaunchImpression;
}

}  // namespace app
