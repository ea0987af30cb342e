#include "app/Reader/iBookEffects.h"

#include "app/Log.h"
#include "app/Reader/iBookEffects/running.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

// The sound of the effect that began last. Once one has played, the next ones are silent until a stop.
Sound effectSound;
std::optional<Voice> effectVoice;

void start(const Effect& effect) {
  const std::string name = effect["effectName"];
  if (name == "none") return;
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
  }
}

}  // namespace

void initialize(const Effect& effect) {
  if (effect.has("soundEffectName")) effectSound = loadSound(bookFile(effect["soundEffectName"]));
  start(effect);
  if (effectSound && !effectVoice) effectVoice = play(effectSound);
}

void stop(const std::string& effectName) {
  const PageEffect* served = pageEffect(effectName);
  if (served && served->player.stop) served->player.stop();
  if (effectVoice) effectVoice->stop();
  effectVoice.reset();
  effectSound = {};
}

}  // namespace app::Reader
