#include "app/Reader/iBookEffects.h"

#include <algorithm>
#include <set>

#include "app/Log.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/toast.h"
#include "engine/sound/turns.h"

namespace app::Reader::iBookEffects {
namespace {

// The sound of the effect that began last. Once one has played, the next ones are silent until a stop.
Sound effectSound;
std::optional<Voice> effectVoice;

std::set<std::string> calledEffects;  // names that may still run

void end(const std::string& name) {
  calledEffects.erase(name);
  const PageEffect* served = pageEffect(name);
  if (served && served->player.stop) served->player.stop();
}

void start(const Effect& effect) {
  const std::string name = effect["effectName"];
  if (name.empty() || name == "none") return;
  const PageEffect* served = pageEffect(name);
  if (!served) {
    toast->show(
        "This page has enhanced effects, but your app version is old. Please update your app to have "
        "better experience of this book.",
        4000ms);
  } else if (!hasAll(effect, served->needs)) {
    if (served->isActivity) Log::show("Nil or Insufficient Parameters passed aborting..");
  } else if (served->player.start) {
    served->player.start(effect);
    if (served->isActivity && gameHasBegun) gameHasBegun();
  }
}

void startWithSound(const Effect& effect, bool isTouched) {
  if (effect.has("soundEffectName")) effectSound = loadSound(bookFile(effect["soundEffectName"]));
  start(effect);
  if (!effectSound || effectVoice) return;
  effectVoice = play(effectSound);
  if (isTouched) inFront(*effectVoice);
}

}  // namespace

bool isGame(const std::string& effectName) {
  const PageEffect* served = pageEffect(effectName);
  return served && served->isActivity;
}

void initialize(const Effect& effect, bool isTouched) {
  if (const std::string name = effect["effectName"]; calledEffects.contains(name)) end(name);
  startWithSound(effect, isTouched);
}

void callEffect(const Effect& effect) {
  calledEffects.insert(effect["effectName"]);
  startWithSound(effect, true);
}

void stopCalledEffects() {
  for (auto& name : std::set(calledEffects)) stop(name);
}

bool isCalledGameOpen() { return std::ranges::any_of(calledEffects, isGame); }

void stopCalledGames() {
  for (auto& name : std::set(calledEffects))
    if (isGame(name)) stop(name);
}

void stop(const std::string& effectName) {
  end(effectName);
  if (effectVoice) effectVoice->stop();
  effectVoice.reset();
  effectSound = {};
}

}  // namespace app::Reader::iBookEffects
