// Plays sounds on the channels. The position and the end of a sound depend only on the app's clock. An
// `Output` makes the sound audible.
#include "engine/sound/sound.h"

#include <algorithm>
#include <cmath>

#include "engine/base/error_context.h"
#include "engine/base/events.h"
#include "engine/sound/microphone.h"
#include "engine/sound/output.h"
#include "engine/sound/priority.h"
#include "engine/time/time.h"

namespace engine {

struct Sound::State {
  Path file;
  std::shared_ptr<const SoundFile> soundFile;
  bool isStream;
  Ms next{0};  // where a stream continues
};

struct Voice::State {
  long id;
  int channel;
  Path file;
  std::shared_ptr<Sound::State> sound;
  PlaybackState playback;  // as it was at `since`
  Ms since;
  std::function<void(bool)> then;
  bool hasPriority = false;
  Timer end{};
};

namespace {

using VoiceState = std::shared_ptr<Voice::State>;

struct Channels {
  std::vector<VoiceState> playing;
  std::weak_ptr<Voice::State> foreground;  // the latest voice with priority
  std::unique_ptr<Output> output = std::make_unique<Silence>();
  bool onDevice = false;
  Timer regularUpdates;
  long ids = 0;
};
Channels& channels() {
  static Channels current;
  return current;
}

bool isPlaying(const VoiceState& voice) { return voice && std::ranges::count(channels().playing, voice); }

VoiceState playingVoice(int channel) {
  auto found = std::ranges::find(channels().playing, channel, &Voice::State::channel);
  return channel && found != channels().playing.end() ? *found : nullptr;
}

int freeChannel(int wanted) {
  constexpr int last = 32;
  if (wanted >= 1 && wanted <= last && !playingVoice(wanted)) return wanted;
  for (int channel = 1; channel <= last; ++channel)
    if (!playingVoice(channel)) return channel;
  return 0;
}

PlaybackState playbackNow(const Voice::State& voice) { return voice.playback.after(now() - voice.since); }

void updateDucking(Ms fade);

void finish(VoiceState voice, bool toItsEnd) {
  voice->playback = playbackNow(*voice);
  voice->since = now();
  voice->end.cancel();
  std::erase(channels().playing, voice);
  if (toItsEnd)
    channels().output->end(voice->id);
  else
    channels().output->stop(voice->id);
  updateDucking(300ms);

  auto sound = std::exchange(voice->sound, nullptr);
  voice->playback.sound = nullptr;
  if (sound && sound->isStream && sound->soundFile) {
    const Ms length = sound->soundFile->length();  // 0 if the file is an empty recording
    sound->next =
        toItsEnd || length <= Ms(0) ? Ms(0) : Ms(std::fmod(voice->playback.position.count(), length.count()));
  }

  if (auto then = std::exchange(voice->then, nullptr))
    guarded([&] {
      ErrorContext here([&] { return "the end of the sound " + voice->file.name; });
      then(toItsEnd);
    });
}

void scheduleEnd(const VoiceState& voice) {
  voice->end.cancel();
  auto& playback = voice->playback;
  if (playback.loops == 0) return;
  Ms left = playback.sound ? playback.sound->length() * playback.loops - playback.position : Ms(0);
  voice->end = after(left / playback.speed, [ended = std::weak_ptr(voice)] {
    if (auto voice = ended.lock()) finish(voice, true);
  });
}

void updateOutput(const VoiceState& voice) {
  auto& all = channels();
  if (!voice->channel || !voice->playback.sound) return;
  all.output->play(voice->id, playbackNow(*voice));
  if (!all.onDevice || !voice->playback.loops || all.regularUpdates.running()) return;
  // When the app stalls for a moment, the device continues to play, and the app's clock falls behind. Then
  // the device pauses each sound that has an end, until the clock has caught up. The device does this only if
  // it was informed about the sound recently, so it gets regular updates.
  all.regularUpdates = every(100ms, [] {
    auto& all = channels();
    bool any = std::ranges::any_of(all.playing, [](auto& voice) { return voice->playback.loops > 0; });
    if (!all.onDevice || !any) return all.regularUpdates.cancel();
    for (auto& voice : all.playing) updateOutput(voice);
  });
}

void change(const VoiceState& voice, const std::function<void(PlaybackState&)>& apply) {
  if (!isPlaying(voice)) return;
  voice->playback = playbackNow(*voice);
  voice->since = now();
  apply(voice->playback);
  updateOutput(voice);
}

// Ducking: while the latest voice with priority plays, voices without priority are soft. Older voices with
// priority are silent until they end.
double duckingFor(const VoiceState& voice) {
  const auto foreground = channels().foreground.lock();
  return voice == foreground ? 1 : voice->hasPriority ? 0 : isPlaying(foreground) ? 0.15 : 1;
}

void updateDucking(Ms fade) {
  for (auto& voice : channels().playing)
    if (const double ducking = duckingFor(voice); voice->playback.ducking.to != ducking)
      change(voice, [&](PlaybackState& playback) { playback.ducking.fadeTo(ducking, fade); });
}

double clampedSpeed(double speed) { return std::clamp(speed, 0.1, 10.0); }

}  // namespace

Sound::operator bool() const { return state && state->soundFile; }
Ms Sound::length() const { return *this ? state->soundFile->length() : Ms(0); }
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
  if (isPlaying(state)) finish(state, false);
}
void Voice::volume(double value, Ms fade) {
  change(state, [&](PlaybackState& playback) { playback.baseVolume.fadeTo(value, fade); });
}
void Voice::speed(double value) {
  change(state, [&](PlaybackState& playback) { playback.speed = clampedSpeed(value); });
  if (isPlaying(state)) scheduleEnd(state);
}
bool Voice::playing() const { return isPlaying(state); }
int Voice::channel() const { return state ? state->channel : 0; }
double Voice::volume() const { return state ? playbackNow(*state).volume() : 0; }
const Path& Voice::file() const {
  static const Path none;
  return state ? state->file : none;
}

Voice play(const Sound& sound, PlayOptions how) {
  playingOn(how.channel).stop();
  auto voice = std::make_shared<Voice::State>();
  voice->id = ++channels().ids;
  voice->channel = freeChannel(how.channel);
  voice->sound = sound.state;
  voice->since = now();
  voice->then = std::move(how.then);
  voice->playback = {.loops = how.loops, .speed = clampedSpeed(how.speed), .baseVolume = {.now = 0}};
  voice->playback.baseVolume.fadeTo(how.volume, how.fadeIn);
  if (sound.state) {
    voice->file = sound.state->file;
    voice->playback.sound = sound.state->soundFile;
    if (sound.state->isStream) voice->playback.position = sound.state->next;
  }
  voice->playback.ducking.fadeTo(duckingFor(voice), 0ms);
  channels().playing.push_back(voice);
  scheduleEnd(voice);
  updateOutput(voice);
  return {voice};
}
Voice play(const Path& file, PlayOptions how) { return play(openStream(file), std::move(how)); }

Voice prioritize(Voice voice) {
  if (!isPlaying(voice.state)) return voice;
  voice.state->hasPriority = true;
  channels().foreground = voice.state;
  change(voice.state, [](PlaybackState& playback) { playback.ducking.fadeTo(1, 0ms); });
  updateDucking(120ms);
  return voice;
}

Voice playingOn(int channel) { return {playingVoice(channel)}; }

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
  setSoundOutput(use ? soundDevice() : std::make_unique<Silence>());
  setMicrophoneSource(use ? deviceMicrophone : nullptr);
}

void setSoundOutput(std::unique_ptr<Output> output) {
  channels().output = std::move(output);
  for (auto& voice : channels().playing) updateOutput(voice);
}

}  // namespace engine
