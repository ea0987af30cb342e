// The source of recordings (recording.cpp): the device's microphone, or a fake one for tests.
#pragma once

#include <memory>

#include "engine/base/base.h"

namespace engine {

class Microphone {
 public:
  static constexpr int rate = 44100;  // samples per second, in one channel
  virtual ~Microphone() = default;
  // Returns the samples since the last call, or nothing once it is unplugged.
  virtual std::optional<std::vector<short>> takeSamples() = 0;
};

std::unique_ptr<Microphone> deviceMicrophone();  // null if there is none
// Returns a fake microphone, which hears a soft tone. The tone is as long as the time that passes on the
// app's clock.
std::unique_ptr<Microphone> toneMicrophone();

// Sets the function that opens the microphone for each recording.
void setMicrophoneSource(std::unique_ptr<Microphone> (*open)());

}  // namespace engine
