// Sounds on the real device, through OpenAL. A thread of its own unpacks them and keeps the device fed; it
// alone speaks to OpenAL. When the device goes, it waits for the next one and takes up each sound where it is
// by then.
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

constexpr int pieces = 4, pieceFrames = 4096;  // a third of a second ahead
constexpr Ms mayLead = 100ms, mayLag = 500ms;
constexpr std::chrono::milliseconds rhythm = 20ms, patience = 2s;

struct Wanted {
  Sounding sounding{};  // as it was at `since`
  Clock::time_point since{};
  enum { playing, over, silent } state = playing;

  Sounding now() const { return sounding.after(Clock::now() - since); }
};

// A sound on its way to the device.
class Stream {
 public:
  explicit Stream(const Wanted& wanted) : sound_(*wanted.sounding.sound), reader_(wanted.sounding.sound) {
    alGenSources(1, &source_);
    alGenBuffers(pieces, buffers_.data());
    alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    Sounding now = wanted.now();
    startAt(now.at - wanted.sounding.at < mayLag * now.speed ? wanted.sounding : now);
  }
  ~Stream() {
    empty();
    alDeleteSources(1, &source_);
    alDeleteBuffers(pieces, buffers_.data());
  }
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  // False when nothing more is to be heard of it.
  bool follow(const Wanted& wanted) {
    Sounding sounding = wanted.now();
    bool silent = wanted.state == Wanted::silent;
    if (silent && std::exchange(hushed_, true)) return false;
    alSourcef(source_, AL_GAIN, silent ? 0 : float(sounding.volume()));  // a wave that is cut off clicks
    alSourcef(source_, AL_PITCH, float(sounding.speed));
    refill();
    // A clock that hasn't been heard of lately may stand still, as in a tablet that falls asleep.
    const bool isToldWhere = Clock::now() - wanted.since < mayLag;
    if (sounding.loops != 0 && wanted.state == Wanted::playing && isToldWhere) keepStep(sounding);
    ALint state;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    const bool waits = waits_ && wanted.state == Wanted::playing;  // what is over is heard to its end
    if (state != AL_PLAYING && !waits && !queued_.empty()) alSourcePlay(source_);
    return !queued_.empty();
  }

 private:
  void empty() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
  }

  void startAt(const Sounding& sounding) {
    empty();
    queued_.clear();
    free_.assign(buffers_.begin(), buffers_.end());
    waits_ = false;
    heard_ = sounding.at;
    auto frame = std::int64_t(sounding.at.count() / 1000 * sound_.rate),
         all = std::max<std::int64_t>(1, sound_.frames);
    if (sounding.loops) frame = std::min(frame, all * sounding.loops - 1);  // beyond its end there is none
    reader_.seek(frame % all);
    again_ = sounding.loops ? sounding.loops - 1 - frame / all : -1;
  }

  void refill() {
    ALint done = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &done);
    for (; done > 0; --done) {
      free_.emplace_back();
      alSourceUnqueueBuffers(source_, 1, &free_.back());
      heard_ += lengthOf(queued_.front());
      queued_.pop_front();
    }
    while (!free_.empty()) {
      auto frames = unpack();
      if (frames == 0) break;
      alBufferData(free_.back(), AL_FORMAT_STEREO_FLOAT32, samples_.data(),
                   ALsizei(frames * 2 * sizeof(float)), sound_.rate);
      alSourceQueueBuffers(source_, 1, &free_.back());
      free_.pop_back();
      queued_.push_back(frames);
    }
    // One that has run dry takes all that it is given for heard, until it begins anew.
    ALint state;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    if (state == AL_STOPPED) alSourceRewind(source_);
  }

  // The next piece, across the seam of a loop when there is one.
  std::size_t unpack() {
    std::size_t frames = 0;
    for (bool fresh = false; frames < pieceFrames;) {
      auto got = reader_.read(samples_.data() + 2 * frames, pieceFrames - frames);
      frames += got;
      if (frames == pieceFrames || again_ == 0 || (got == 0 && fresh)) break;
      if (again_ > 0) --again_;
      reader_.seek(0);
      fresh = true;
    }
    return frames;
  }

  // After a stall the app's clock is behind what is heard: the sound waits for it. What has fallen far behind
  // leaves something out.
  void keepStep(const Sounding& sounding) {
    ALint offset = 0;
    alGetSourcei(source_, AL_SAMPLE_OFFSET, &offset);
    Ms lead = heard_ + lengthOf(offset) - sounding.at;
    if (lead < -mayLag) {
      startAt(sounding);
      return refill();
    }
    if (waits_ ? lead > Ms(0) : lead <= mayLead) return;
    waits_ = !waits_;
    if (waits_) alSourcePause(source_);
  }

  Ms lengthOf(std::int64_t frames) const { return Ms(1000.0 * double(frames) / sound_.rate); }

  const SoundFile& sound_;
  SoundReader reader_;
  ALuint source_ = 0;
  std::array<ALuint, pieces> buffers_{};
  std::vector<ALuint> free_{};
  std::deque<std::int64_t> queued_;  // the frames in each piece
  std::array<float, 2 * pieceFrames> samples_;
  Ms heard_{0};
  std::int64_t again_ = 0;  // how often it starts over; below 0: without end
  bool waits_ = false, hushed_ = false;
};

class Device {
 public:
  ~Device() { close(); }

  bool open() {
    device_ = alcOpenDevice(nullptr);
    if (!device_) return false;
    context_ = alcCreateContext(device_, nullptr);
    if (context_ && alcMakeContextCurrent(context_)) return true;  // without one it would gladly use none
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
  // At rest it takes no processor time.
  void rest(bool now) {
    static auto pause = LPALCDEVICEPAUSESOFT(alcGetProcAddress(nullptr, "alcDevicePauseSOFT"));
    static auto resume = LPALCDEVICERESUMESOFT(alcGetProcAddress(nullptr, "alcDeviceResumeSOFT"));
    if (device_ && pause && resume) (now ? pause : resume)(device_);
  }

 private:
  ALCdevice* device_ = nullptr;
  ALCcontext* context_ = nullptr;
};

// What the thread that speaks to the device has in its hands.
class Feeder {
 public:
  // False while there is no device.
  bool keepOpen() {
    if (device.works()) return true;
    sources_.clear();
    device.close();
    if (Clock::now() - tried_ < patience) return false;
    tried_ = Clock::now();
    bool open = device.open();
    if (!open && !complained_) print("There is no sound device: the app goes on in silence.");
    complained_ = !open;
    return open;
  }

  // Gives those of which nothing more is to be heard.
  std::vector<long> feed(const std::map<long, Wanted>& wanted, bool works) {
    std::vector<long> gone;
    for (auto& [id, one] : wanted) {
      const bool isHeard = works && follow(id, one);
      if (isHeard || one.state == Wanted::playing) continue;
      gone.push_back(id);
      sources_.erase(id);
    }
    return gone;
  }

  Device device;

 private:
  bool follow(long id, const Wanted& wanted) {
    auto [at, isNew] = sources_.try_emplace(id);
    auto& source = at->second;
    if (isNew && wanted.state == Wanted::playing) source = std::make_unique<Stream>(wanted);
    if (source && !source->follow(wanted)) source = nullptr;
    return source != nullptr;
  }

  std::map<long, std::unique_ptr<Stream>> sources_;  // nothing: it has been heard
  Clock::time_point tried_{};
  bool complained_ = false;
};

class DeviceOutput final : public Output {
 public:
  ~DeviceOutput() override {
    tell([this] { closing_ = true; });
    thread_.join();
  }
  void play(long id, const Sounding& sounding) override {
    tell([&] { wanted_[id] = {sounding, Clock::now()}; });
  }
  void stop(long id) override { leave(id, Wanted::silent); }
  void end(long id) override { leave(id, Wanted::over); }

 private:
  void tell(const std::function<void()>& news) {
    std::lock_guard lock(mutex_);
    news();
    news_ = true;
    changed_.notify_one();
  }
  void leave(long id, decltype(Wanted::state) state) {
    tell([&] {
      if (auto found = wanted_.find(id); found != wanted_.end()) found->second.state = state;
    });
  }

  void run() {
    Feeder feeder;
    std::unique_lock lock(mutex_);
    for (;;) {
      auto busy = [&] { return closing_ || !wanted_.empty(); };
      if (!changed_.wait_for(lock, patience, busy)) {
        feeder.device.rest(true);
        changed_.wait(lock, busy);
        feeder.device.rest(false);
      }
      if (closing_) return;
      news_ = false;
      auto wanted = wanted_;
      lock.unlock();

      bool works = feeder.keepOpen();
      auto gone = feeder.feed(wanted, works);
      lock.lock();
      for (long id : gone) wanted_.erase(id);
      changed_.wait_for(lock, works ? rhythm : patience, [&] { return news_; });
    }
  }

  std::mutex mutex_;
  std::condition_variable changed_;
  std::map<long, Wanted> wanted_;
  bool news_ = false, closing_ = false;
  std::thread thread_{[this] { run(); }};
};

// The libraries below tell the world when there is no card; one line of our own is enough.
void saysNothing(const char*, int, const char*, int, const char*, ...) {}
void hushLibraries() {
  setenv("ALSOFT_LOGLEVEL", "0", 0);
  using SetHandler = int (*)(decltype(&saysNothing));
  if (auto set = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler")))
    set(saysNothing);
}

}  // namespace

std::unique_ptr<Output> soundDevice() {
  hushLibraries();
  return std::make_unique<DeviceOutput>();
}

}  // namespace engine
