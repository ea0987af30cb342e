// An output plays the app's sounds: on a device, or silently. It doesn't decide which sounds play, at which
// position, or when they end. sound.cpp decides that, by the app's clock.
#pragma once

#include <algorithm>

#include "engine/sound/samples.h"

namespace engine {

// A volume that may be fading to another one.
struct FadingVolume {
  double now = 1, to = 1;
  Ms fade{0};

  FadingVolume after(Ms time) const {
    return {time < fade ? now + (to - now) * (time / fade) : to, to, std::max(Ms(0), fade - time)};
  }
  void fadeTo(double value, Ms time) {
    to = std::clamp(value, 0.0, 1.0);
    fade = time;
    if (time <= Ms(0)) now = to;
  }
};

// The state of one playing sound at some moment.
struct PlaybackState {
  std::shared_ptr<const SoundFile> sound{};
  int loops = 1;   // 0: endless
  Ms position{0};  // counted over all loops
  double speed = 1;
  FadingVolume baseVolume{};  // the volume that the caller has set
  FadingVolume ducking{};     // the ducking factor: below 1 while a sound with priority plays

  double volume() const { return baseVolume.now * ducking.now; }

  // Returns the state after some time without any changes.
  PlaybackState after(Ms time) const {
    PlaybackState later = *this;
    later.position += time * speed;
    later.baseVolume = baseVolume.after(time);
    later.ducking = ducking.after(time);
    return later;
  }
};

class Output {
 public:
  virtual ~Output() = default;
  virtual void play(long id, const PlaybackState& playback) = 0;  // starts a sound, or updates one that plays
  virtual void stop(long id) = 0;                                 // silences it at once
  // Called when a sound has reached its end by the app's clock. What a device still has in its buffers is
  // played to the end, unlike after `stop`.
  virtual void end(long id) = 0;
};

class Silence : public Output {
 public:
  void play(long, const PlaybackState&) override {}
  void stop(long) override {}
  void end(long) override {}
};

std::unique_ptr<Output> soundDevice();

// Replaces the output of all sounds from now on. A test can pass one that records them.
void setSoundOutput(std::unique_ptr<Output> output);

}  // namespace engine
