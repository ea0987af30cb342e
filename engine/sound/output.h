// How sounds reach the ear. The clock decides what plays, where it is and when it ends (sound.cpp); an output
// follows, on a device or in silence.
#pragma once

#include "engine/sound/samples.h"

namespace engine {

// One playing of a sound, as it should be heard from this moment on.
struct Sounding {
  std::shared_ptr<const SoundFile> sound{};
  int loops = 1;  // 0: without end
  Ms at{0};       // how much of the sound has been played, all loops together
  double speed = 1;
  double volume = 1, toVolume = 1;
  Ms fade{0};  // from one volume to the other

  // What becomes of it when nobody interferes.
  Sounding after(Ms time) const {
    Sounding later = *this;
    later.at += time * speed;
    later.fade = std::max(Ms(0), fade - time);
    later.volume = time < fade ? volume + (toVolume - volume) * (time / fade) : toVolume;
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

}  // namespace engine
