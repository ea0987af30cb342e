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

  std::optional<std::vector<short>> heard() override {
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
  std::optional<std::vector<short>> heard() override {
    std::vector<short> samples(std::size_t(std::round((now() - start_).count() / 1000 * rate)) - given_);
    for (auto& sample : samples)
      sample = short(3000 * std::sin(2 * std::numbers::pi * 440 * double(given_++) / rate));
    return samples;
  }

 private:
  Ms start_ = now();
  std::size_t given_ = 0;
};

}  // namespace

std::unique_ptr<Microphone> deviceMicrophone() {
  constexpr int longestStall = 10;  // seconds of the app's thread, without a gap in what is recorded
  auto* device =
      alcCaptureOpenDevice(nullptr, Microphone::rate, AL_FORMAT_MONO16, longestStall * Microphone::rate);
  if (!device) return nullptr;
  auto microphone = std::make_unique<DeviceMicrophone>(device);
  // Where there is none, sound servers offer what the speakers play.
  const char* name = alcGetString(device, ALC_CAPTURE_DEVICE_SPECIFIER);
  return name && std::string_view(name).starts_with("Monitor of ") ? nullptr : std::move(microphone);
}

std::unique_ptr<Microphone> toneMicrophone() { return std::make_unique<ToneMicrophone>(); }

}  // namespace engine
