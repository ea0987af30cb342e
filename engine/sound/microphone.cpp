#include "engine/sound/microphone.h"

#include <AL/alc.h>
#include <AL/alext.h>

#include <cmath>
#include <numbers>

#include "engine/time/time.h"

namespace engine {
namespace {

class DeviceMicrophone final : public Microphone {
 public:
  explicit DeviceMicrophone(ALCdevice* device) : device_(device) { alcCaptureStart(device_); }
  ~DeviceMicrophone() override { alcCaptureCloseDevice(device_); }

  std::optional<std::vector<short>> takeSamples() override {
    ALCint connected = 0, count = 0;
    alcGetIntegerv(device_, ALC_CONNECTED, 1, &connected);
    alcGetIntegerv(device_, ALC_CAPTURE_SAMPLES, 1, &count);
    if (!connected && count <= 0) return {};
    std::vector<short> samples(std::max(0, count));
    alcCaptureSamples(device_, samples.data(), count);
    return samples;
  }

 private:
  ALCdevice* device_;
};

class ToneMicrophone final : public Microphone {
 public:
  std::optional<std::vector<short>> takeSamples() override {
    std::vector<short> samples(std::size_t(std::round((now() - start_).count() / 1000 * rate)) -
                               sampleCount_);
    for (auto& sample : samples)
      sample = short(3000 * std::sin(2 * std::numbers::pi * 440 * double(sampleCount_++) / rate));
    return samples;
  }

 private:
  Ms start_ = now();
  std::size_t sampleCount_ = 0;
};

}  // namespace

std::unique_ptr<Microphone> deviceMicrophone() {
  constexpr int longestStall = 10;  // seconds that the main thread may block without a gap in the recording
  auto* device =
      alcCaptureOpenDevice(nullptr, Microphone::rate, AL_FORMAT_MONO16, longestStall * Microphone::rate);
  if (!device) return nullptr;
  auto microphone = std::make_unique<DeviceMicrophone>(device);
  // Without a microphone, sound servers offer a recording of the speakers' output instead.
  const char* name = alcGetString(device, ALC_CAPTURE_DEVICE_SPECIFIER);
  return name && std::string_view(name).starts_with("Monitor of ") ? nullptr : std::move(microphone);
}

std::unique_ptr<Microphone> toneMicrophone() { return std::make_unique<ToneMicrophone>(); }

}  // namespace engine
