// Plays, on a book's page, effects that a child has recorded in the creator.
#include <cmath>

#include "app/Reader/iBookEffects/parts.h"
#include "app/effects/recorded.h"

namespace app::Reader::iBookEffects {
namespace {

// Translates an entry of the book into the form that the creator's player takes. A missing end
// value falls back to its start value, so that property doesn't change during playback.
objectAnimation recording(const Attributes& entry) {
  auto range = [&](const std::string& axis) {
    // Positions are rounded down to whole numbers: a start of 12.7 becomes 12, and without an end
    // value the end is 12 too.
    const double start = std::floor(entry.number("start" + axis, 0));
    return std::pair(start, std::floor(entry.number("end" + axis, start)));
  };
  objectAnimation effect{.isAnimated = "true", .effectName = entry["effectName"]};
  std::tie(effect.startX, effect.endX) = range("X");
  std::tie(effect.startY, effect.endY) = range("Y");
  effect.startScaleX = entry.number("startScaleX", 1);
  effect.startScaleY = entry.number("startScaleY", 1);
  effect.endScaleX = entry.number("endScaleX", effect.startScaleX);
  effect.endScaleY = entry.number("endScaleY", effect.startScaleY);
  effect.startAlpha = entry.number("startAlpha", 1);
  effect.endAlpha = entry.number("endAlpha", effect.startAlpha);
  effect.transitTime = entry.number("transitTime");
  effect.delay = entry.number("delay");
  return effect;
}

}  // namespace

void creatorAnimations(const Effect& effect, Run& run) {
  auto effects = std::make_shared<RecordedEffects>(PlaybackPlace::reader);
  // The captured pointer keeps `effects` alive after this function has returned, and the playback
  // stops together with the run.
  run.atEnd([=] { effects->stop(); });
  for (auto& entry : effect.list("creatorAnimArr")) {
    const auto recorded = recording(entry);
    const std::string& name = recorded.effectName;
    // Entries with an unknown effect name are skipped before a picture is made for them. "Hint" is
    // accepted separately from the names in `objectEffects`.
    if (name != "Hint" && !std::ranges::count(objectEffects, name)) continue;
    // The picture gets the recorded start scale and alpha, so it begins in the state from which
    // the effect continues.
    effects->play(run.add(picture(effectFile(entry["pngName"]))), recorded,
                  {.xScale = recorded.startScaleX,
                   .yScale = recorded.startScaleY,
                   .rotation = entry.number("rotation", 0),
                   .alpha = recorded.startAlpha});
  }
}

}  // namespace app::Reader::iBookEffects
