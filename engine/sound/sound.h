// Sound and the microphone: 32 channels, numbered from 1. A missing file or device is silence, not an error.
#pragma once

#include <memory>

#include "engine/files/files.h"

namespace engine {

struct Playing {
  int channel = 0;  // 0: the lowest free one
  int loops = 1;    // times it plays; 0 without end
  double volume = 1;
  double speed = 1;  // changes the pitch as well
  Ms fadeIn{0};
  std::function<void(bool toItsEnd)> then{};  // after a stop it has run before the call returns
};

// A loaded sound, or a stream that is read while it plays. Copies are the same sound.
class Sound {
 public:
  explicit operator bool() const {
    return state != nullptr;
  }  // false: there is no such file, and it plays silence
  Ms length() const;
  void rewind();  // a stream goes on from its beginning the next time
  struct State;
  std::shared_ptr<State> state;
};
Sound loadSound(const Path& file);   // always plays from its start, also several times at once
Sound openStream(const Path& file);  // goes on where it was stopped, unless it is rewound or had ended

// One playing of a sound. Stopping one that has ended does nothing, whatever its channel plays by now.
class Voice {
 public:
  void stop();
  bool playing() const;
  int channel() const;  // 0 when no channel was free
  void volume(double value, Ms fade = 0ms);
  void speed(double value);
  struct State;
  std::shared_ptr<State> state;
};
Voice play(const Sound& sound, Playing how = {});
Voice play(const Path& file, Playing how = {});  // loads it for this one time

void stopChannel(int channel);  // what plays there
void stopAllSounds();
bool isPlaying(int channel);
void channelVolume(int channel, double value, Ms fade = 0ms);
void pauseChannel(int channel);
void resumeChannel(int channel);

// Records into a wav or aiff file, by its name; complete and playable the moment it is stopped.
class Recording {
 public:
  bool running() const;
  bool stop();  // false: there is no complete recording
  struct State;
  std::shared_ptr<State> state;
};
Recording record(const Path& file);  // not running: there is no microphone, or the file can't be written

}  // namespace engine
