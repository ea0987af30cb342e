#include "app/Reader/iBookEffects/parts.h"

#include <algorithm>
#include <cmath>

#include "app/main.h"

namespace app::Reader::iBookEffects {

Player once(void (*start)(const Effect&, Run&)) {
  auto run = std::make_shared<Run>();
  return {.start =
              [=](const Effect& effect) {
                if (!run->isEmpty() && !run->hasPlayed()) return;
                run->begin();
                start(effect, *run);
              },
          .stop = [=] { run->end(); }};
}

Player anew(void (*start)(const Effect&, Run&)) {
  auto run = std::make_shared<Run>();
  return {.start =
              [=](const Effect& effect) {
                if (!run->isOn()) run->begin();
                start(effect, *run);
              },
          .stop = [=] { run->end(); }};
}

bool hasAll(const Attributes& entry, std::string_view names) {
  return std::ranges::none_of(split(names, " "), [&](auto& name) { return entry[name].empty(); });
}
bool hasAll(const Effect& effect, std::string_view names) {
  return names.empty() ||
         std::ranges::all_of(split(names, " "), [&](auto& name) { return effect.gives(name); });
}

Path effectPicture(const std::string& name) { return effectFile(name + ".png"); }

int whole(double number) { return int(std::clamp(number, -1e6, 1e6)); }

int between(double from, double to) { return random(whole(std::ceil(from)), whole(std::floor(to))); }

Timer repeat(Ms interval, double times, std::function<void(int)> act) {
  if (times < 1) return every(interval, std::move(act));
  return every(interval, whole(times), std::move(act));
}

}  // namespace app::Reader::iBookEffects
