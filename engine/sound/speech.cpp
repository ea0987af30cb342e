#include "engine/sound/speech.h"

#include <sndfile.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <cmath>

#include "engine/base/events.h"

namespace engine {
namespace {

bool run(std::vector<std::string> command) {
  std::vector<char*> arguments;
  for (auto& word : command) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  return posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0 &&
         waitpid(process, &status, 0) == process && status == 0;
}

// Removes the silence at the start and evens out the volume: flite speaks some words much more softly than
// others.
void trimAndNormalize(const std::string& file) {
  constexpr double targetLoudness = 0.15, speechLevel = 0.02, silenceLevel = 0.003, maxPeak = 0.9;
  SF_INFO info{};
  SNDFILE* spoken = sf_open(file.c_str(), SFM_READ, &info);
  if (!spoken) return;
  std::vector<float> samples(std::size_t(info.frames * info.channels));
  sf_read_float(spoken, samples.data(), sf_count_t(samples.size()));
  sf_close(spoken);

  double power = 0, count = 0, peak = 0;
  for (double sample : samples) {
    peak = std::max(peak, std::abs(sample));
    if (std::abs(sample) > speechLevel) {
      power += sample * sample;
      ++count;
    }
  }
  if (count == 0) return;
  const auto start =
      std::ranges::find_if(samples, [](float sample) { return std::abs(sample) > silenceLevel; });
  const double change = std::min(targetLoudness / std::sqrt(power / count), maxPeak / peak);
  for (float& sample : samples) sample = float(sample * change);

  spoken = sf_open(file.c_str(), SFM_WRITE, &info);
  if (!spoken) return;
  sf_write_float(spoken, &*start, samples.end() - start);
  sf_close(spoken);
}

}  // namespace

void synthesizeSpeech(std::string words, std::function<void(const Path& file)> play) {
  static int count = 0;
  const Path file = temporary / (computerName() + "-spoken" + std::to_string(++count) + ".wav");
  const auto absolutePath = fullPath(file);
  if (!absolutePath) return;
  inBackground(
      [=] {
        if (!run({"flite", "-voice", "slt", "-t", words, "-o", *absolutePath})) return false;
        trimAndNormalize(*absolutePath);
        return true;
      },
      [=](bool isSpoken) {
        if (!isSpoken) return print("Can't say \"" + words + "\": flite is missing or has failed");
        play(file);
        removeFile(file);
      });
}

}  // namespace engine
