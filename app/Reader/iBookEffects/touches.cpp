// Pictures that start another effect or open an app store page when touched.
#include "app/Reader/iBookEffects.h"
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

// Writes a file with the time of the last visit to an app store, plus two minutes that the child may spend
// there. This app never reads the file.
void saveVisitTime() {
  const std::int64_t lastTimeForAd = unixTime() + 120;
  if (!writeFile(readerFilesPath / "customAd.txt", std::to_string(lastTimeForAd)))
    print("The visit to the store could not be saved");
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
  button.touchableWhenClear();  // it blinks, and must react to touches also while it is invisible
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
        if (!address.empty() && openAddress(address)) saveVisitTime();
      },
      anywhere);
  button.swallowTouches();
}

}  // namespace app::Reader::iBookEffects
