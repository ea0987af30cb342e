// Measures the memory and the CPU time that the app needs for sounds: forty short sounds are in memory, and a
// sound of ten minutes is read from its file while it plays.
#include <sys/resource.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "benchmarks/support.h"
#include "engine/engine.h"

using namespace engine;

static double memory() {
  std::ifstream status("/proc/self/statm");
  double all = 0, resident = 0;
  status >> all >> resident;
  return resident * 4096 / 1e6;
}

static double cpuTime() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  auto ms = [](timeval time) { return double(time.tv_sec) * 1000 + double(time.tv_usec) / 1000; };
  return ms(usage.ru_utime) + ms(usage.ru_stime);
}

static void recordFor(const Path& file, Ms time) {
  Recording recording = record(file);
  for (; time > 0ms; time -= 100ms) runFrame(100ms);
  if (!recording.stop()) std::exit(1);
}

int main() {
  std::string path = (std::filesystem::temp_directory_path() / "sounds-XXXXXX").string();
  std::filesystem::path folder = mkdtemp(path.data());
  setFolders({.documents = folder});
  useFakeMicrophone(true);
  recordFor(documents / "short.wav", 3s);
  recordFor(documents / "long.wav", 600s);

  double before = memory();
  setenv("ALSOFT_DRIVERS", "null", 0);  // a silent device
  useSoundDevice(true);
  std::vector<Sound> loaded;
  for (int i = 0; i < 40; ++i) loaded.push_back(loadSound(documents / "short.wav"));
  play(openStream(documents / "long.wav"), {.loops = 0});
  for (int i = 0; i < 8; ++i) play(loaded[i], {.loops = 0});
  double busy = cpuTime();
  for (int frame = 0; frame < 300; ++frame) {
    std::this_thread::sleep_for(16ms);
    runFrame(16ms);
  }
  busy = cpuTime() - busy;
  double after = memory();

  stopAllSounds();
  useSoundDevice(false);
  std::filesystem::remove_all(folder);
  return printTable("Forty loaded sounds and a long stream, nine of them playing",
                    {{"memory", after - before, 50, "MB"}, {"CPU time for a second", busy / 4.8, 50, "ms"}});
}
