// Plays sounds on 32 channels, numbered from 1, and records from the microphone. Only the app's clock decides
// when a sound ends, so it ends at the same time with or without a sound device. A missing file or device
// means silence, not an error.
#pragma once

#include <memory>

#include "engine/files/files.h"

namespace engine {

struct PlayOptions {
  // 0: the lowest free channel. If any other channel is given, the sound that plays there is stopped first.
  int channel = 0;
  int loops = 1;  // how often it plays; 0: endless
  double volume = 1;
  double speed = 1;  // changes the pitch as well
  Ms fadeIn{0};
  std::function<void(bool toItsEnd)> then{};  // called at the end, or by stop() before it returns
};

// A loaded sound, or a stream that is read while it plays. Copies share one sound. The file may be deleted
// at any time.
class Sound {
 public:
  explicit operator bool() const;  // false: the file can't be played, and the sound is silent
  Ms length() const;
  void rewind();  // a stream starts at its beginning the next time
  struct State;
  std::shared_ptr<State> state;
};
Sound loadSound(const Path& file);   // always plays from its start; can play several times at once
Sound openStream(const Path& file);  // continues where it was stopped, unless it was rewound or had ended

// A handle to one playing sound. After the sound's end all calls do nothing, even if another sound plays on
// its channel.
class Voice {
 public:
  void stop();
  void volume(double value, Ms fade = 0ms);
  void speed(double value);
  bool playing() const;
  int channel() const;    // 0 if no channel was free: the sound is then silent
  double volume() const;  // at this moment, also during a fade
  const Path& file() const;
  struct State;
  std::shared_ptr<State> state;
};
Voice play(const Sound& sound, PlayOptions how = {});
Voice play(const Path& file, PlayOptions how = {});  // opens the file for this playback only

Voice playingOn(int channel);  // if the channel is free, all calls on the result do nothing
std::vector<Voice> allPlaying();
void stopAllSounds();

// A recording into a wav or aiff file, depending on the file's name. The file is complete and can be played
// as soon as stop() returns.
class Recording {
 public:
  bool running() const;
  bool stop();                    // false: it has failed, and an older file stays
  bool wasMicrophoneOff() const;  // all samples were 0; even a quiet room has some noise
  void drop();                    // discards the recording; an older file stays
  struct State;
  std::shared_ptr<State> state;
};
bool hasMicrophone();
Recording record(const Path& file);  // not running if there is no microphone or the file can't be written

// ---- For the loop that drives the app, and tests ----

// Turns the sound device on or off, also while sounds play. Without it they play silently, and there is no
// microphone.
void useSoundDevice(bool use);

// Replaces the microphone by a fake one that records a soft tone, or by none.
void useFakeMicrophone(bool isConnected);

}  // namespace engine
