/*
 * Turns a plain start function into an `Implementation` whose start and stop share one `Run`, and
 * checks and converts the values that a book gives. The shared pointer in both lambdas keeps the
 * `Run` alive between calls. `randomBetween` and `repeat` rely on `toInt` to bring a book's
 * numbers into the range of an int.
 */
#include "app/Reader/iBookEffects/parts.h"

#include <algorithm>
#include <cmath>

#include "app/main.h"

namespace app::Reader::iBookEffects {

Implementation ignoreRestarts(void (*start)(const Effect&, Run&)) {
  auto run = std::make_shared<Run>();
  return {.start =
              [=](const Effect& effect) {
                // A new run begins only if the last one is empty or has finished.
                if (!run->isEmpty() && !run->hasFinished()) return;
                run->begin();
                start(effect, *run);
              },
          .stop = [=] { run->end(); }};
}

Implementation allowRestarts(void (*start)(const Effect&, Run&)) {
  auto run = std::make_shared<Run>();
  return {.start =
              [=](const Effect& effect) {
                // While the run is going on, `begin` is skipped, so a further start adds to the
                // same run.
                if (!run->isRunning()) run->begin();
                start(effect, *run);
              },
          .stop = [=] { run->end(); }};
}

bool hasAll(const Attributes& entry, std::string_view names) {
  return std::ranges::none_of(split(names, " "), [&](auto& name) { return entry[name].empty(); });
}
bool hasAll(const Effect& effect, std::string_view names) {
  return names.empty() ||
         std::ranges::all_of(split(names, " "), [&](auto& name) { return effect.hasValueOrList(name); });
}

Path effectPicture(const std::string& name) { return effectFile(name + ".png"); }

// Converting a double that doesn't fit into an int is undefined, so the number is limited first:
// 5e9 becomes 1000000.
int toInt(double number) { return int(std::clamp(number, -1e6, 1e6)); }

// Rounds inwards, so the result stays within the limits: 1.2 to 4.8 gives 2, 3 or 4.
int randomBetween(double from, double to) { return random(toInt(std::ceil(from)), toInt(std::floor(to))); }

Timer repeat(Ms interval, double times, std::function<void(int)> act) {
  if (times < 1) return every(interval, std::move(act));
  return every(interval, toInt(times), std::move(act));
}

}  // namespace app::Reader::iBookEffects
