// Plays sounds on the real device, through OpenAL. One thread decodes them and keeps the device's buffers
// filled; no other thread calls OpenAL's playback functions. If the device disappears, the thread waits for
// the next one and resumes each sound at its current position.
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

#include <array>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

#include "engine/sound/output.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int bufferCount = 4, bufferFrames = 4096;  // together a third of a second
constexpr Ms maxLead = 100ms, maxLag = 500ms;
constexpr std::chrono::milliseconds pollInterval = 20ms, retryInterval = 2s;

// How the app wants one sound to be played.
struct Wanted {
  PlaybackState playback{};  // as it was at `since`
  Clock::time_point since{};
  enum { playing, ended, stopped } state = playing;

  PlaybackState now() const { return playback.after(Clock::now() - since); }
};

// One sound on the device: an OpenAL source with its buffers.
class Stream {
 public:
  explicit Stream(const Wanted& wanted) : sound_(*wanted.playback.sound), reader_(wanted.playback.sound) {
    alGenSources(1, &source_);
    alGenBuffers(bufferCount, buffers_.data());
    alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    PlaybackState now = wanted.now();
    // If the sound starts slightly late, nothing of it is skipped.
    startAt(now.position - wanted.playback.position < maxLag * now.speed ? wanted.playback : now);
  }
  ~Stream() {
    empty();
    alDeleteSources(1, &source_);
    alDeleteBuffers(bufferCount, buffers_.data());
  }
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  // Updates the source. Returns false once the sound has finished.
  bool update(const Wanted& wanted) {
    PlaybackState playback = wanted.now();
    bool isStopped = wanted.state == Wanted::stopped;
    // When a sound is stopped, one update mutes it, and the next one removes it. Removing it at once would
    // make a click.
    if (isStopped && std::exchange(isMuted_, true)) return false;
    alSourcef(source_, AL_GAIN, isStopped ? 0 : float(playback.volume()));
    alSourcef(source_, AL_PITCH, float(playback.speed));
    refill();
    // The sound is synchronized with the app's clock only if the app has updated the sound recently.
    // Otherwise the app may be suspended, for example on a sleeping tablet, and its clock may stand still.
    const bool isUpToDate = Clock::now() - wanted.since < maxLag;
    if (playback.loops != 0 && wanted.state == Wanted::playing && isUpToDate) resync(playback);
    ALint state;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    // `resync` may have paused the sound to wait for the app's clock. When the sound has ended by that clock,
    // the wait is over, and the rest of the buffers is played.
    const bool isPaused = isPaused_ && wanted.state == Wanted::playing;
    if (state != AL_PLAYING && !isPaused && !queued_.empty()) alSourcePlay(source_);
    return !queued_.empty();
  }

 private:
  void empty() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
  }

  void startAt(const PlaybackState& playback) {
    empty();
    queued_.clear();
    free_.assign(buffers_.begin(), buffers_.end());
    isPaused_ = false;
    played_ = playback.position;
    auto frame = std::int64_t(playback.position.count() / 1000 * sound_.rate),
         all = std::max<std::int64_t>(1, sound_.frames);
    if (playback.loops) frame = std::min(frame, all * playback.loops - 1);  // stay before the end
    reader_.seek(frame % all);
    loopsLeft_ = playback.loops ? playback.loops - 1 - frame / all : -1;
  }

  void refill() {
    ALint done = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &done);
    for (; done > 0; --done) {
      free_.emplace_back();
      alSourceUnqueueBuffers(source_, 1, &free_.back());
      played_ += lengthOf(queued_.front());
      queued_.pop_front();
    }
    while (!free_.empty()) {
      auto frames = decode();
      if (frames == 0) break;
      alBufferData(free_.back(), AL_FORMAT_STEREO_FLOAT32, samples_.data(),
                   ALsizei(frames * 2 * sizeof(float)), sound_.rate);
      alSourceQueueBuffers(source_, 1, &free_.back());
      free_.pop_back();
      queued_.push_back(frames);
    }
    // After an underrun OpenAL marks new buffers as processed until the source is rewound.
    ALint state;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    if (state == AL_STOPPED) alSourceRewind(source_);
  }

  // Decodes the next buffer. At the end of a loop it continues with the sound's start.
  std::size_t decode() {
    std::size_t frames = 0;
    for (bool restarted = false; frames < bufferFrames;) {
      auto got = reader_.read(samples_.data() + 2 * frames, bufferFrames - frames);
      frames += got;
      if (frames == bufferFrames || loopsLeft_ == 0 || (got == 0 && restarted)) break;
      if (loopsLeft_ > 0) --loopsLeft_;
      reader_.seek(0);
      restarted = true;
    }
    return frames;
  }

  // Keeps the sound in sync with the app's clock. If the app was blocked for a moment, its clock is behind
  // the sound. The sound then pauses until the clock has caught up. If the sound is far behind the clock, it
  // skips ahead.
  void resync(const PlaybackState& playback) {
    ALint offset = 0;
    alGetSourcei(source_, AL_SAMPLE_OFFSET, &offset);
    Ms lead = played_ + lengthOf(offset) - playback.position;
    if (lead < -maxLag) {
      startAt(playback);
      return refill();
    }
    if (isPaused_ ? lead > Ms(0) : lead <= maxLead) return;
    isPaused_ = !isPaused_;
    if (isPaused_) alSourcePause(source_);
  }

  Ms lengthOf(std::int64_t frames) const { return Ms(1000.0 * double(frames) / sound_.rate); }

  const SoundFile& sound_;
  SoundReader reader_;
  ALuint source_ = 0;
  std::array<ALuint, bufferCount> buffers_{};
  std::vector<ALuint> free_{};
  std::deque<std::int64_t> queued_;  // the number of frames in each buffer
  std::array<float, 2 * bufferFrames> samples_;
  Ms played_{0};
  std::int64_t loopsLeft_ = 0;  // -1: endless
  bool isPaused_ = false, isMuted_ = false;
};

class Device {
 public:
  ~Device() { close(); }

  bool open() {
    device_ = alcOpenDevice(nullptr);
    if (!device_) return false;
    context_ = alcCreateContext(device_, nullptr);
    // Checks `context_` first, because alcMakeContextCurrent(nullptr) succeeds, too.
    if (context_ && alcMakeContextCurrent(context_)) return true;
    close();
    return false;
  }
  void close() {
    alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(std::exchange(context_, nullptr));
    if (device_) alcCloseDevice(std::exchange(device_, nullptr));
  }
  bool works() const {
    ALCint connected = 0;
    if (device_) alcGetIntegerv(device_, ALC_CONNECTED, 1, &connected);
    return connected;
  }
  // A paused device uses no CPU time.
  void setPaused(bool paused) {
    static auto pause = LPALCDEVICEPAUSESOFT(alcGetProcAddress(nullptr, "alcDevicePauseSOFT"));
    static auto resume = LPALCDEVICERESUMESOFT(alcGetProcAddress(nullptr, "alcDeviceResumeSOFT"));
    if (device_ && pause && resume) (paused ? pause : resume)(device_);
  }

 private:
  ALCdevice* device_ = nullptr;
  ALCcontext* context_ = nullptr;
};

// The state of the playback thread.
class Feeder {
 public:
  // Opens the device if necessary. Returns false while there is none.
  bool keepOpen() {
    if (device.works()) return true;
    sources_.clear();
    device.close();
    if (Clock::now() - lastTry_ < retryInterval) return false;
    lastTry_ = Clock::now();
    bool open = device.open();
    if (!open && !isLogged_) print("There is no sound device: the app goes on in silence.");
    isLogged_ = !open;
    return open;
  }

  // Updates all sounds. Returns those that have finished.
  std::vector<long> feed(const std::map<long, Wanted>& wanted, bool works) {
    std::vector<long> finished;
    for (auto& [id, sound] : wanted) {
      const bool isActive = works && update(id, sound);
      if (isActive || sound.state == Wanted::playing) continue;
      finished.push_back(id);
      sources_.erase(id);
    }
    return finished;
  }

  Device device;

 private:
  bool update(long id, const Wanted& wanted) {
    auto [entry, isNew] = sources_.try_emplace(id);
    auto& source = entry->second;
    if (isNew && wanted.state == Wanted::playing) source = std::make_unique<Stream>(wanted);
    if (source && !source->update(wanted)) source = nullptr;
    return source != nullptr;
  }

  std::map<long, std::unique_ptr<Stream>> sources_;  // null: the sound has finished
  Clock::time_point lastTry_{};
  bool isLogged_ = false;
};

class DeviceOutput final : public Output {
 public:
  ~DeviceOutput() override {
    change([this] { closing_ = true; });
    thread_.join();
  }
  void play(long id, const PlaybackState& playback) override {
    change([&] { wanted_[id] = {playback, Clock::now()}; });
  }
  void stop(long id) override { setState(id, Wanted::stopped); }
  void end(long id) override { setState(id, Wanted::ended); }

 private:
  void change(const std::function<void()>& apply) {
    std::lock_guard lock(mutex_);
    apply();
    hasChanged_ = true;
    changed_.notify_one();
  }
  void setState(long id, decltype(Wanted::state) state) {
    change([&] {
      if (auto found = wanted_.find(id); found != wanted_.end()) found->second.state = state;
    });
  }

  void run() {
    Feeder feeder;
    std::unique_lock lock(mutex_);
    for (;;) {
      auto busy = [&] { return closing_ || !wanted_.empty(); };
      if (!changed_.wait_for(lock, retryInterval, busy)) {
        feeder.device.setPaused(true);
        changed_.wait(lock, busy);
        feeder.device.setPaused(false);
      }
      if (closing_) return;
      hasChanged_ = false;
      auto wanted = wanted_;
      lock.unlock();

      bool works = feeder.keepOpen();
      auto finished = feeder.feed(wanted, works);
      lock.lock();
      for (long id : finished) wanted_.erase(id);
      changed_.wait_for(lock, works ? pollInterval : retryInterval, [&] { return hasChanged_; });
    }
  }

  std::mutex mutex_;
  std::condition_variable changed_;
  std::map<long, Wanted> wanted_;
  bool hasChanged_ = false, closing_ = false;
  std::thread thread_{[this] { run(); }};
};

// Without a sound card the sound libraries print many lines; the app logs one line of its own.
void ignoreMessage(const char*, int, const char*, int, const char*, ...) {}
void silenceLibraries() {
  setenv("ALSOFT_LOGLEVEL", "0", 0);
  using SetHandler = int (*)(decltype(&ignoreMessage));
  if (auto set = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler")))
    set(ignoreMessage);
}

}  // namespace

std::unique_ptr<Output> soundDevice() {
  silenceLibraries();
  // Uses PipeWire through its PulseAudio interface if possible. After a restart of PipeWire, OpenAL's own
  // PipeWire driver would block the app forever.
  setenv("ALSOFT_DRIVERS", "pulse,", 0);
  return std::make_unique<DeviceOutput>();
}

}  // namespace engine
