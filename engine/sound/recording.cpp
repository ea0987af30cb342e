// A recording grows on the disk and can be played at any moment, also after the process has been killed. An
// older one stays in its place until the new one is complete.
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
  std::string place{}, written{};
  SNDFILE* file = nullptr;
  std::unique_ptr<Microphone> microphone{};  // while it runs
  bool hasHeard = false, wasOff = false, complete = false;

  ~State() { stop(); }

  bool open() {
    written = access(place.c_str(), F_OK) == 0 ? disk::besidePlace(path.base) : place;
    if (!disk::makeFolders(disk::parent(written)) || !mayChange("write", written)) return false;
    int handle = ::open(written.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    bool aiff = path.name.ends_with(".aif") || path.name.ends_with(".aiff");
    SF_INFO info{};
    info.samplerate = Microphone::rate;
    info.channels = 1;
    info.format = (aiff ? SF_FORMAT_AIFF : SF_FORMAT_WAV) | SF_FORMAT_PCM_16;
    if (handle >= 0) file = sf_open_fd(handle, SFM_WRITE, &info, SF_TRUE);
    if (handle >= 0 && !file) disk::remove(written);  // there was no room for its first bytes
    if (file) sf_command(file, SFC_SET_UPDATE_HEADER_AUTO, nullptr, SF_TRUE);
    return file;
  }

  void listen() {
    auto heard = microphone->heard();
    if (!heard) return end(true);
    auto count = sf_count_t(heard->size());
    hasHeard |= std::ranges::count(*heard, 0) < count;
    if (!mayChange("write", written) || sf_write_short(file, heard->data(), count) != count) end(false);
  }

  void stop() {
    if (microphone) listen();
    if (microphone) end(true);
  }

  void end(bool whole) {
    microphone = nullptr;
    bool closed = sf_close(file) == 0;
    wasOff = whole && !hasHeard;
    complete = whole && closed && !wasOff && disk::putInPlace(written, place);
    if (complete) return;
    if (wasOff)
      print("The microphone was off: there is nothing to hear in " + disk::nameOf(path));
    else
      disk::failed("record " + disk::nameOf(path));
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
  std::unique_ptr<Microphone> (*microphone)() = nullptr;
  std::shared_ptr<Recording::State> running;
  Timer listening;
};
Recorder& recorder() {
  static Recorder one;
  return one;
}

}  // namespace

void useMicrophone(std::unique_ptr<Microphone> (*open)()) { recorder().microphone = open; }
void pretendMicrophone(bool there) { useMicrophone(there ? toneMicrophone : nullptr); }

bool hasMicrophone() { return recorder().microphone && recorder().microphone(); }

Recording record(const Path& path) {
  auto& all = recorder();
  if (all.running) all.running->stop();
  all.listening.cancel();

  auto place = disk::toChange(path);
  if (!place) return {};
  auto microphone = all.microphone ? all.microphone() : nullptr;
  if (!microphone) {
    print("There is no microphone to record " + disk::nameOf(path));
    return {};
  }
  all.running = std::make_shared<Recording::State>();
  all.running->path = path;
  all.running->place = *place;
  if (!all.running->open()) {
    disk::failed("record " + disk::nameOf(path));
    return {};
  }
  all.running->microphone = std::move(microphone);
  all.listening = every(100ms, [] {
    auto& all = recorder();
    if (all.running->microphone) all.running->listen();
    if (!all.running->microphone) all.listening.cancel();
  });
  return {all.running};
}

bool Recording::running() const { return state && state->microphone; }
bool Recording::wasOff() const { return state && state->wasOff; }
bool Recording::stop() {
  if (state) state->stop();
  return state && state->complete;
}
void Recording::drop() {
  if (state) state->drop();
}

}  // namespace engine
