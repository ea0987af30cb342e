// Where recordings (recording.cpp) come from: the device's microphone, or a pretended one for tests.
#pragma once

#include <memory>

#include "engine/base/base.h"

namespace engine {

class Microphone {
 public:
  static constexpr int rate = 44100;  // one channel
  virtual ~Microphone() = default;
  virtual std::optional<std::vector<short>> heard() = 0;  // since the last call; nothing once it has gone
};

std::unique_ptr<Microphone> deviceMicrophone();  // nothing when there is none
std::unique_ptr<Microphone> toneMicrophone();    // hears a soft tone, as long as the app's clock says

// What the next recording listens to.
void useMicrophone(std::unique_ptr<Microphone> (*open)());

}  // namespace engine
