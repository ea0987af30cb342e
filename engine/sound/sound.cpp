// Channels on the app's clock. It alone decides where a sound is and when it ends; an output makes it heard.
#include "engine/sound/sound.h"

#include <algorithm>
#include <cmath>

#include "engine/base/during.h"
#include "engine/base/events.h"
#include "engine/sound/microphone.h"
#include "engine/sound/output.h"
#include "engine/sound/turns.h"
#include "engine/time/time.h"

namespace engine {

struct Sound::State {
  Path file;
  std::shared_ptr<const SoundFile> samples;
  bool isStream;
  Ms next{0};  // where a stream goes on
};

struct Voice::State {
  long id;
  int channel;
  Path file;
  std::shared_ptr<Sound::State> sound;
  Sounding sounding;  // as it was at `since`
  Ms since;
  std::function<void(bool)> then;
  bool comesFirst = false;
  Timer end{};
};

namespace {

using Playback = std::shared_ptr<Voice::State>;

struct Channels {
  std::vector<Playback> playing;
  std::weak_ptr<Voice::State> first;  // the latest that comes before all others
  std::unique_ptr<Output> output = std::make_unique<Silence>();
  bool onDevice = false;
  Timer check;
  long ids = 0;
};
Channels& channels() {
  static Channels one;
  return one;
}

bool plays(const Playback& voice) { return voice && std::ranges::count(channels().playing, voice); }

Playback on(int channel) {
  auto found = std::ranges::find(channels().playing, channel, &Voice::State::channel);
  return channel && found != channels().playing.end() ? *found : nullptr;
}

int freeChannel(int wanted) {
  constexpr int last = 32;
  if (wanted >= 1 && wanted <= last && !on(wanted)) return wanted;
  for (int channel = 1; channel <= last; ++channel)
    if (!on(channel)) return channel;
  return 0;
}

Sounding soundingNow(const Voice::State& voice) { return voice.sounding.after(now() - voice.since); }

void makeRoom(Ms fade);

void finish(Playback voice, bool toItsEnd) {
  voice->sounding = soundingNow(*voice);
  voice->since = now();
  voice->end.cancel();
  std::erase(channels().playing, voice);
  if (toItsEnd)
    channels().output->end(voice->id);
  else
    channels().output->stop(voice->id);
  makeRoom(300ms);

  auto sound = std::exchange(voice->sound, nullptr);
  voice->sounding.sound = nullptr;
  if (sound && sound->isStream && sound->samples) {
    const Ms length = sound->samples->length();  // nothing, when a recording was stopped at once
    sound->next =
        toItsEnd || length <= Ms(0) ? Ms(0) : Ms(std::fmod(voice->sounding.at.count(), length.count()));
  }

  if (auto then = std::exchange(voice->then, nullptr))
    guarded([&] {
      During here([&] { return "the end of the sound " + voice->file.name; });
      then(toItsEnd);
    });
}

void waitForEnd(const Playback& voice) {
  voice->end.cancel();
  auto& sounding = voice->sounding;
  if (sounding.loops == 0) return;
  Ms left = sounding.sound ? sounding.sound->length() * sounding.loops - sounding.at : Ms(0);
  voice->end = after(left / sounding.speed, [ended = std::weak_ptr(voice)] {
    if (auto voice = ended.lock()) finish(voice, true);
  });
}

void tellOutput(const Playback& voice) {
  auto& all = channels();
  if (!voice->channel || !voice->sounding.sound) return;
  all.output->play(voice->id, soundingNow(*voice));
  if (!all.onDevice || !voice->sounding.loops || all.check.running()) return;
  // After a stall the clock is behind what is heard, and a sound with an end has to wait for it.
  all.check = every(100ms, [] {
    auto& all = channels();
    bool any = std::ranges::any_of(all.playing, [](auto& voice) { return voice->sounding.loops > 0; });
    if (!all.onDevice || !any) return all.check.cancel();
    for (auto& voice : all.playing) tellOutput(voice);
  });
}

void change(const Playback& voice, const std::function<void(Sounding&)>& apply) {
  if (!plays(voice)) return;
  voice->sounding = soundingNow(*voice);
  voice->since = now();
  apply(voice->sounding);
  tellOutput(voice);
}

// One voice at a time: beside the one that comes first the rest is soft, and an earlier one has had its turn.
double roomFor(const Playback& voice) {
  const auto first = channels().first.lock();
  return voice == first ? 1 : voice->comesFirst ? 0 : plays(first) ? 0.15 : 1;
}

void makeRoom(Ms fade) {
  for (auto& voice : channels().playing)
    if (const double room = roomFor(voice); voice->sounding.room.to != room)
      change(voice, [&](Sounding& sounding) { sounding.room.become(room, fade); });
}

double usable(double speed) { return std::clamp(speed, 0.1, 10.0); }

}  // namespace

Sound::operator bool() const { return state && state->samples; }
Ms Sound::length() const { return *this ? state->samples->length() : Ms(0); }
void Sound::rewind() {
  if (state) state->next = Ms(0);
}

Sound loadSound(const Path& file) {
  return {std::make_shared<Sound::State>(file, openSoundFile(file, Keep::inMemory), false)};
}
Sound openStream(const Path& file) {
  return {std::make_shared<Sound::State>(file, openSoundFile(file, Keep::onDisk), true)};
}

void Voice::stop() {
  if (plays(state)) finish(state, false);
}
void Voice::volume(double value, Ms fade) {
  change(state, [&](Sounding& sounding) { sounding.own.become(value, fade); });
}
void Voice::speed(double value) {
  change(state, [&](Sounding& sounding) { sounding.speed = usable(value); });
  if (plays(state)) waitForEnd(state);
}
bool Voice::playing() const { return plays(state); }
int Voice::channel() const { return state ? state->channel : 0; }
double Voice::volume() const { return state ? soundingNow(*state).volume() : 0; }
const Path& Voice::file() const {
  static const Path none;
  return state ? state->file : none;
}

Voice play(const Sound& sound, Playing how) {
  playingOn(how.channel).stop();
  auto voice = std::make_shared<Voice::State>();
  voice->id = ++channels().ids;
  voice->channel = freeChannel(how.channel);
  voice->sound = sound.state;
  voice->since = now();
  voice->then = std::move(how.then);
  voice->sounding = {.loops = how.loops, .speed = usable(how.speed), .own = {.now = 0}};
  voice->sounding.own.become(how.volume, how.fadeIn);
  if (sound.state) {
    voice->file = sound.state->file;
    voice->sounding.sound = sound.state->samples;
    if (sound.state->isStream) voice->sounding.at = sound.state->next;
  }
  voice->sounding.room.become(roomFor(voice), 0ms);
  channels().playing.push_back(voice);
  waitForEnd(voice);
  tellOutput(voice);
  return {voice};
}
Voice play(const Path& file, Playing how) { return play(openStream(file), std::move(how)); }

Voice inFront(Voice voice) {
  if (!plays(voice.state)) return voice;
  voice.state->comesFirst = true;
  channels().first = voice.state;
  change(voice.state, [](Sounding& sounding) { sounding.room.become(1, 0ms); });
  makeRoom(120ms);
  return voice;
}

Voice playingOn(int channel) { return {on(channel)}; }

std::vector<Voice> allPlaying() {
  std::vector<Voice> all;
  for (auto& voice : channels().playing) all.push_back({voice});
  return all;
}

void stopAllSounds() {
  for (auto& voice : allPlaying()) voice.stop();
}

void useSoundDevice(bool use) {
  auto& all = channels();
  if (use == all.onDevice) return;
  all.onDevice = use;
  sendSoundsTo(use ? soundDevice() : std::make_unique<Silence>());
  useMicrophone(use ? deviceMicrophone : nullptr);
}

void sendSoundsTo(std::unique_ptr<Output> output) {
  channels().output = std::move(output);
  for (auto& voice : channels().playing) tellOutput(voice);
}

}  // namespace engine
