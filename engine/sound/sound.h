// Sounds on 32 channels, numbered from 1, and the microphone. They keep to the app's clock, with a device or
// in silence; a missing file or device is silence, not an error.
#pragma once

#include <memory>

#include "engine/files/files.h"

namespace engine {

struct Playing {
  int channel = 0;  // 0: the lowest free one. What plays on a given one is stopped first
  int loops = 1;    // times it plays; 0 without end
  double volume = 1;
  double speed = 1;  // changes the pitch as well
  Ms fadeIn{0};
  std::function<void(bool toItsEnd)> then{};  // after a stop it has run before the call returns
};

// A loaded sound, or a stream that is read while it plays. Copies are the same sound. The file may go
// meanwhile.
class Sound {
 public:
  explicit operator bool() const;  // false: there is no such file, and it plays silence
  Ms length() const;
  void rewind();  // a stream goes on from its beginning the next time
  struct State;
  std::shared_ptr<State> state;
};
Sound loadSound(const Path& file);   // always plays from its start, also several times at once
Sound openStream(const Path& file);  // goes on where it was stopped, unless it is rewound or had ended

// One playing of a sound. Once it has ended all this does nothing, whatever its channel plays by now.
class Voice {
 public:
  void stop();
  void volume(double value, Ms fade = 0ms);
  void speed(double value);
  bool playing() const;
  int channel() const;    // 0 when none was free: then nobody hears it
  double volume() const;  // right now, also during a fade
  const Path& file() const;
  struct State;
  std::shared_ptr<State> state;
};
Voice play(const Sound& sound, Playing how = {});
Voice play(const Path& file, Playing how = {});  // loads it for this one time

Voice playingOn(int channel);  // playingOn(1).stop() is always safe
std::vector<Voice> allPlaying();
void stopAllSounds();

// Records into a wav or aiff file, by its name: complete and playable the moment it is stopped.
class Recording {
 public:
  bool running() const;
  bool stop();          // false: there is no complete recording, and the older one stays
  bool wasOff() const;  // the microphone: not even a quiet room is as silent
  void drop();          // it was too short to keep: the older one stays
  struct State;
  std::shared_ptr<State> state;
};
bool hasMicrophone();
Recording record(const Path& file);  // not running: there is no microphone, or the file can't be written

// ---- For the loop that drives the app, and tests ----

// Without a device sounds take their time in silence, and there is no microphone. It may come and go while
// sounds play.
void useSoundDevice(bool use);

// A microphone that hears a soft tone for as long as the app's clock says.
void pretendMicrophone(bool there);

}  // namespace engine
