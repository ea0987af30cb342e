// Pictures to touch: they start another effect, or open a page of a store.
#include "app/Reader/iBookEffects.h"
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// When the last store page was opened, and two minutes for what the child does there.
void noteStoreVisit() {
  const std::int64_t lastTimeForAd = clockTime() + 120;
  if (!writeFile(readerFilesPath / "customAd.txt", std::to_string(lastTimeForAd)))
    print("The visit to the store could not be noted");
}

std::string storeAddress(const Effect& effect) {
  if (deviceName == "Android") return effect["androidUrl"];
  if (deviceName == "Amazon") return effect["amazonUrl"];
  return deviceName == "Apple" ? effect["iosUrl"] : "";
}

}  // namespace

Object addOverlay(const Effect& effect, Run& run) {
  if (!effect.has("overlay")) return {};
  Object overlay = run.add(picture(effectPicture(effect["overlay"])));
  overlay.at(effect.number("overX", 0), effect.number("overY", 0)).alpha(effect.number("overAlpha", 1));
  return overlay.scale(effect.number("overScaleX", 1), effect.number("overScaleY", 1));
}

void callOtherEffect(const Effect& effect, Run& run) {
  Object button = run.add(picture(effectPicture(effect["touchImg"])));
  const double xScale = effect.number("xScale", 1);
  button.at(*effect.number("touchImgX"), *effect.number("touchImgY"));
  button.scale(effect["flip"] == "true" ? -xScale : xScale, effect.number("yScale", 1));
  const Object overlay = addOverlay(effect, run);
  button.touchableWhenClear();  // it blinks, and a child is quick
  run.timers.push_back(every(200ms, 6, [=](int firing) { button.alpha(firing % 2 ? 0 : 1); }));

  Effect called = effect;
  called.set("effectName", effect["callEffectName"]);
  button.onRelease(
      [=] {
        callEffect(called);
        if (!called.has("stopTimer")) return;
        after(called.time("stopTimer"), [=] {
          stop(called["effectName"]);
          overlay.remove();
        });
      },
      anywhere);
  button.swallowTouches();
}

void appsPromotion(const Effect& effect, Run& run) {
  Object button = run.add(picture(effectPicture(effect["pngName"])));
  button.at(*effect.number("x"), *effect.number("y"));
  button.onRelease(
      [address = storeAddress(effect)] {
        if (!address.empty() && openAddress(address)) noteStoreVisit();
      },
      anywhere);
  button.swallowTouches();
}

}  // namespace app::Reader::iBookEffects
