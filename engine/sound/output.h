// How sounds reach the ear. The clock decides what plays, where it is and when it ends (sound.cpp); an output
// follows, on a device or in silence.
#pragma once

#include <algorithm>

#include "engine/sound/samples.h"

namespace engine {

// A volume on its way to another.
struct Level {
  double now = 1, to = 1;
  Ms fade{0};

  Level after(Ms time) const {
    return {time < fade ? now + (to - now) * (time / fade) : to, to, std::max(Ms(0), fade - time)};
  }
  void become(double value, Ms time) {
    to = std::clamp(value, 0.0, 1.0);
    fade = time;
    if (time <= Ms(0)) now = to;
  }
};

// One playing of a sound, as it should be heard from this moment on.
struct Sounding {
  std::shared_ptr<const SoundFile> sound{};
  int loops = 1;  // 0: without end
  Ms at{0};       // how much of the sound has been played, all loops together
  double speed = 1;
  Level own{};   // the volume that it was given
  Level room{};  // what is left of it beside a voice that comes first

  double volume() const { return own.now * room.now; }

  // What becomes of it when nobody interferes.
  Sounding after(Ms time) const {
    Sounding later = *this;
    later.at += time * speed;
    later.own = own.after(time);
    later.room = room.after(time);
    return later;
  }
};

class Output {
 public:
  virtual ~Output() = default;
  virtual void play(long id, const Sounding& sounding) = 0;  // starts it, or changes what already plays
  virtual void stop(long id) = 0;                            // silence at once
  virtual void end(long id) = 0;  // it is over by the clock; what the device still holds is heard
};

class Silence : public Output {
 public:
  void play(long, const Sounding&) override {}
  void stop(long) override {}
  void end(long) override {}
};

std::unique_ptr<Output> soundDevice();

// In place of the device: what all sounds go to from now on. It may keep them to be listened to.
void sendSoundsTo(std::unique_ptr<Output> output);

}  // namespace engine
