#include "engine/sound/microphone.h"

#include <AL/alc.h>
#include <AL/alext.h>

#include <cmath>
#include <numbers>

#include "engine/time/time.h"

namespace engine {
namespace {

// A stopped device that has delivered no samples. If a microphone can't start, and is opened again within
// some five seconds, PipeWire blocks the app forever. So its device stays open that long, and the next
// recording uses it.
struct {
  ALCdevice* device = nullptr;
  Timer closing;
} silent;

bool isConnected(ALCdevice* device) {
  ALCint connected = 0;
  alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
  return connected;
}

class DeviceMicrophone final : public Microphone {
 public:
  explicit DeviceMicrophone(ALCdevice* device) : device_(device) { alcCaptureStart(device_); }
  ~DeviceMicrophone() override {
    takeSamples();
    if (hasStarted_) {
      alcCaptureCloseDevice(device_);
      return;
    }
    alcCaptureStop(device_);
    silent.device = device_;
    silent.closing = after(8s, [] { alcCaptureCloseDevice(std::exchange(silent.device, nullptr)); });
  }

  std::optional<std::vector<short>> takeSamples() override {
    const bool connected = isConnected(device_);
    ALCint count = 0;
    alcGetIntegerv(device_, ALC_CAPTURE_SAMPLES, 1, &count);
    hasStarted_ |= !connected || count > 0;
    if (!connected && count <= 0) return {};
    std::vector<short> samples(std::max(0, count));
    alcCaptureSamples(device_, samples.data(), count);
    return samples;
  }

 private:
  ALCdevice* device_;
  bool hasStarted_ = false;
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
  silent.closing.cancel();
  if (auto* device = std::exchange(silent.device, nullptr)) {
    if (isConnected(device)) return std::make_unique<DeviceMicrophone>(device);
    alcCaptureCloseDevice(device);  // it was unplugged, and there may be another one
  }
  constexpr int longestStall = 10;  // seconds that the main thread may block without a gap in the recording
  auto* device =
      alcCaptureOpenDevice(nullptr, Microphone::rate, AL_FORMAT_MONO16, longestStall * Microphone::rate);
  if (!device) return nullptr;
  // Without a microphone, sound servers offer a recording of the speakers' output instead.
  const char* name = alcGetString(device, ALC_CAPTURE_DEVICE_SPECIFIER);
  if (!name || !std::string_view(name).starts_with("Monitor of "))
    return std::make_unique<DeviceMicrophone>(device);
  alcCaptureCloseDevice(device);
  return nullptr;
}

std::unique_ptr<Microphone> toneMicrophone() { return std::make_unique<ToneMicrophone>(); }

}  // namespace engine
