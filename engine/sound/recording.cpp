// A recording is written to the disk while it runs. If there is no file at its path yet, it is written there
// from the start, so it can be played even if the process is killed. If there is an older file, that file
// stays in place until the new recording is complete.
#include <fcntl.h>
#include <sndfile.h>
#include <unistd.h>

#include <algorithm>

#include "engine/files/disk.h"
#include "engine/files/faults.h"
#include "engine/sound/microphone.h"
#include "engine/sound/sound.h"
#include "engine/time/time.h"

namespace engine {

struct Recording::State {
  Path path{};
  std::string target{}, written{};  // the final path, and the one that is being written
  SNDFILE* file = nullptr;
  std::unique_ptr<Microphone> microphone{};  // null unless the recording is running
  bool hasSound = false, wasMicrophoneOff = false, complete = false;

  ~State() { stop(); }

  bool open() {
    written = access(target.c_str(), F_OK) == 0 ? disk::unfinishedPath(path.base) : target;
    if (!disk::makeFolders(disk::parent(written)) || !mayChange("write", written)) return false;
    int handle = ::open(written.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    bool aiff = path.name.ends_with(".aif") || path.name.ends_with(".aiff");
    SF_INFO info{};
    info.samplerate = Microphone::rate;
    info.channels = 1;
    info.format = (aiff ? SF_FORMAT_AIFF : SF_FORMAT_WAV) | SF_FORMAT_PCM_16;
    if (handle >= 0) file = sf_open_fd(handle, SFM_WRITE, &info, SF_TRUE);
    if (handle >= 0 && !file) disk::remove(written);  // the disk had no room for its first bytes
    if (file) sf_command(file, SFC_SET_UPDATE_HEADER_AUTO, nullptr, SF_TRUE);
    return file;
  }

  void readSamples() {
    auto samples = microphone->takeSamples();
    if (!samples) return end(true);
    auto count = sf_count_t(samples->size());
    hasSound |= std::ranges::count(*samples, 0) < count;
    if (!mayChange("write", written) || sf_write_short(file, samples->data(), count) != count) end(false);
  }

  void stop() {
    if (microphone) readSamples();
    if (microphone) end(true);
  }

  void end(bool whole) {
    microphone = nullptr;
    bool closed = sf_close(file) == 0;
    wasMicrophoneOff = whole && !hasSound;
    complete = whole && closed && !wasMicrophoneOff && disk::syncAndRename(written, target);
    if (complete) return;
    if (wasMicrophoneOff)
      print("The microphone was off: there is nothing to hear in " + disk::nameOf(path));
    else
      disk::logFailure("record " + disk::nameOf(path));
    disk::remove(written);
  }

  void drop() {
    if (!microphone) return;
    microphone = nullptr;
    sf_close(file);
    disk::remove(written);
  }
};

namespace {

struct Recorder {
  std::unique_ptr<Microphone> (*openMicrophone)() = nullptr;
  std::shared_ptr<Recording::State> running;
  Timer polling;
};
Recorder& recorder() {
  now();  // creates the clock first, so that it still exists if a recording ends with the process
  static Recorder current;
  return current;
}

}  // namespace

void setMicrophoneSource(std::unique_ptr<Microphone> (*open)()) { recorder().openMicrophone = open; }
void useFakeMicrophone(bool isConnected) { setMicrophoneSource(isConnected ? toneMicrophone : nullptr); }

bool hasMicrophone() { return recorder().openMicrophone && recorder().openMicrophone(); }

Recording record(const Path& path) {
  auto& all = recorder();
  if (all.running) all.running->stop();
  all.polling.cancel();

  auto target = disk::writablePath(path);
  if (!target) return {};
  auto microphone = all.openMicrophone ? all.openMicrophone() : nullptr;
  if (!microphone) {
    print("There is no microphone to record " + disk::nameOf(path));
    return {};
  }
  all.running = std::make_shared<Recording::State>();
  all.running->path = path;
  all.running->target = *target;
  if (!all.running->open()) {
    disk::logFailure("record " + disk::nameOf(path));
    return {};
  }
  all.running->microphone = std::move(microphone);
  all.polling = every(100ms, [] {
    auto& all = recorder();
    if (all.running->microphone) all.running->readSamples();
    if (!all.running->microphone) all.polling.cancel();
  });
  return {all.running};
}

bool Recording::running() const { return state && state->microphone; }
bool Recording::wasMicrophoneOff() const { return state && state->wasMicrophoneOff; }
bool Recording::stop() {
  if (state) state->stop();
  return state && state->complete;
}
void Recording::drop() {
  if (state) state->drop();
}

}  // namespace engine
