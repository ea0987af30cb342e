/*
 * Keeps track of what a started effect has created, and removes it all together. `once` and `anew`
 * wrap a start function into a `Player` and differ in what a second start does: `once` ignores it
 * until everything has played, while `anew` passes it on. The start and stop of a player share one
 * `Running`, which `end` leaves empty and ready for the next start.
 */
#include "app/Reader/iBookEffects/parts.h"

#include <algorithm>
#include <cmath>

#include "app/main.h"

namespace app::Reader::iBookEffects {

// At least one picture or timer is needed, so an object that holds only voices or listeners
// doesn't count as played.
bool Running::hasPlayed() const {
  return (!pictures.empty() || !timers.empty()) && std::ranges::none_of(pictures, &Object::exists) &&
         std::ranges::none_of(timers, &Timer::running) && std::ranges::none_of(voices, &Voice::playing);
}

void Running::end() {
  // The members are moved out first, so anything that is called while they are being stopped finds
  // this object already empty.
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
                // Leftovers of a finished start are cleared first, which makes the object empty
                // and lets the next line start again. If something is still going on, neither line
                // acts.
                if (running->hasPlayed()) running->end();
                if (running->isEmpty()) start(effect, *running);
              },
          .stop = [=] { running->end(); }};
}

Player anew(void (*start)(const Effect&, Running&)) {
  auto running = std::make_shared<Running>();
  // Nothing is cleared between starts, so `start` finds what earlier starts have left in
  // `running`.
  return {.start = [=](const Effect& effect) { start(effect, *running); }, .stop = [=] { running->end(); }};
}

bool hasAll(const Attributes& entry, std::string_view names) {
  return std::ranges::none_of(split(names, " "), [&](auto& name) { return entry[name].empty(); });
}
bool hasAll(const Effect& effect, std::string_view names) {
  return names.empty() || std::ranges::none_of(split(names, " "), [&](auto& name) {
           return effect[name].empty() && effect.list(name).empty();
         });
}

Path effectPicture(const std::string& name) { return bookFile("effects/" + name + ".png"); }

int whole(double number) { return int(std::clamp(number, -1e6, 1e6)); }

int between(double from, double to) { return random(whole(std::ceil(from)), whole(std::floor(to))); }

Timer repeat(Ms interval, double times, std::function<void(int)> act) {
  // A number below 1, such as 0 or 0.5, means endless.
  if (times < 1) return every(interval, std::move(act));
  return every(interval, whole(times), std::move(act));
}

}  // namespace app::Reader::iBookEffects
