#include "app/Reader/iBookEffects.h"

#include <algorithm>
#include <set>

#include "app/Log.h"
#include "app/Reader/iBookEffects/parts.h"
#include "app/toast.h"
#include "engine/sound/priority.h"

namespace app::Reader::iBookEffects {
namespace {

// The sound of the latest effect. Once a sound has started, the sounds of further effects are ignored until
// an effect is stopped.
Sound effectSound;
std::optional<Voice> effectVoice;

// The names of the effects that `callEffect` has started. They may have ended since.
std::set<std::string> calledEffects;

void end(const std::string& name) {
  calledEffects.erase(name);
  const PageEffect* found = pageEffect(name);
  if (found && found->implementation.stop) found->implementation.stop();
}

void start(const Effect& effect) {
  const std::string name = effect["effectName"];
  if (name.empty() || name == "none") return;
  const PageEffect* found = pageEffect(name);
  if (!found) {
    toast->show(
        "This page has enhanced effects, but your app version is old. Please update your app to have "
        "better experience of this book.",
        4000ms);
  } else if (!hasAll(effect, found->requiredValues)) {
    if (found->isActivity) Log::show("Nil or Insufficient Parameters passed aborting..");
  } else if (found->implementation.start) {
    found->implementation.start(effect);
    if (found->isActivity && onGameStarted) onGameStarted();
  }
}

void startWithSound(const Effect& effect, Cause cause) {
  if (effect.has("soundEffectName")) effectSound = loadSound(bookFile(effect["soundEffectName"]));
  start(effect);
  if (!effectSound || effectVoice) return;
  effectVoice = play(effectSound);
  if (cause == Cause::touch) prioritize(*effectVoice);
}

}  // namespace

bool isGame(const std::string& effectName) {
  const PageEffect* found = pageEffect(effectName);
  return found && found->isActivity;
}

void initialize(const Effect& effect, Cause cause) {
  if (const std::string name = effect["effectName"]; calledEffects.contains(name)) end(name);
  startWithSound(effect, cause);
}

void callEffect(const Effect& effect) {
  calledEffects.insert(effect["effectName"]);
  startWithSound(effect, Cause::touch);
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
