#include "app/run.h"

#include <algorithm>

#include "engine/sound/priority.h"

namespace app {

void Run::begin(Group stage) {
  end();
  life_ = std::make_shared<Life>();
  stage_ = std::move(stage);
}

void Run::end() {
  Run all = std::exchange(*this, {});
  all.life_.reset();
  for (auto& timer : all.timers) timer.cancel();
  for (auto& voice : all.voices) voice.stop();
  for (auto& picture : all.pictures) picture.remove();
  all.stage_.remove();
  for (auto& listener : all.listeners) listener.remove();
}

bool Run::hasFinished() const {
  return (!pictures.empty() || !timers.empty()) && std::ranges::none_of(pictures, &Object::exists) &&
         std::ranges::none_of(timers, &Timer::running) && std::ranges::none_of(voices, &Voice::playing);
}

Timer Run::after(Ms wait, std::function<void()> act) {
  std::erase_if(timers, [](auto& timer) { return !timer.running(); });
  return timers.emplace_back(engine::after(wait, std::move(act)));
}

Timer Run::every(Ms interval, std::function<void()> act) {
  return timers.emplace_back(engine::every(interval, std::move(act)));
}

void Run::listenToKeys(bool (*handleKey)(const Key&)) {
  if (deviceName == "Win32") after(200ms, [=, this] { listeners.push_back(onKey(handleKey)); });
}

Voice Run::play(const Sound& sound, std::function<void()> then) {
  if (!life_) return {};
  std::erase_if(voices, [](auto& voice) { return !voice.playing(); });
  auto follow = ifStillRunning([then = std::move(then)] {
    if (then) then();
  });
  return voices.emplace_back(engine::play(sound, {.then = [follow](bool toItsEnd) {
                                            if (toItsEnd) follow();
                                          }}));
}

Voice Run::playWithPriority(const Sound& sound, std::function<void()> then) {
  return prioritize(play(sound, std::move(then)));
}

void Run::say(const Sound& sound, std::function<void()> then) {
  if (!life_) return;
  life_->isSpeechAwaited = true;
  play(sound, [life = std::weak_ptr(life_), then = std::move(then)] {
    if (std::exchange(life.lock()->isSpeechAwaited, false)) then();
  });
}

}  // namespace app
