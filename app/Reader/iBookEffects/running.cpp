#include "app/Reader/iBookEffects/running.h"

#include <algorithm>
#include <cmath>

namespace app::Reader {

void Running::end() {
  Running all = std::exchange(*this, {});
  for (auto& timer : all.timers) timer.cancel();
  for (auto& listener : all.listeners) listener.remove();
  for (auto& voice : all.voices) voice.stop();
  for (auto& picture : all.pictures) picture.remove();
}

Player once(void (*start)(const Effect&, Running&)) {
  auto running = std::make_shared<Running>();
  return {.start =
              [=](const Effect& effect) {
                if (running->isEmpty()) start(effect, *running);
              },
          .stop = [=] { running->end(); }};
}

Path effectPicture(const std::string& name) { return bookFile("effects/" + name + ".png"); }

int between(double from, double to) {
  auto whole = [](double value) { return int(std::clamp(value, -1e6, 1e6)); };
  return random(whole(std::ceil(from)), whole(std::floor(to)));
}

Timer repeat(Ms interval, double times, std::function<void(int)> act) {
  if (times < 1) return every(interval, std::move(act));
  return every(interval, int(std::min(times, 1e9)), std::move(act));
}

}  // namespace app::Reader
