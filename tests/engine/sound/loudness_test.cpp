// The loudness of all sounds in the app and its books, measured according to EBU R 128.
#include <cmath>
#include <numbers>

#include "engine/data/cipher.h"
#include "engine/data/json.h"
#include "engine/sound/samples.h"
#include "engine/sound/sound.h"
#include "tests/engine/engine_test.h"
#include "tests/support/folder.h"

using namespace engine;

namespace {

struct Filter {
  double b0, b1, b2, a1, a2, x1 = 0, x2 = 0, y1 = 0, y2 = 0;
  double pass(double x) {
    const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = x1, x1 = x, y2 = y1, y1 = y;
    return y;
  }
};

// Returns the two filters of EBU R 128, called K-weighting, which imitate hearing. The first filter makes
// high tones louder, as the head does. The second one removes very low tones.
std::pair<Filter, Filter> hearingFilters(int rate) {
  auto turn = [&](double frequency) { return std::tan(std::numbers::pi * frequency / rate); };
  const double k = turn(1681.9745), q = 0.7071752, high = std::pow(10, 3.9998439 / 20),
               band = std::pow(high, 0.4996668), all = 1 + k / q + k * k, l = turn(38.135471), r = 0.5003270,
               rest = 1 + l / r + l * l;
  return {{(high + band * k / q + k * k) / all, 2 * (k * k - high) / all, (high - band * k / q + k * k) / all,
           2 * (k * k - 1) / all, (1 - k / q + k * k) / all},
          {1, -2, 1, 2 * (l * l - 1) / rest, (1 - l / r + l * l) / rest}};
}

double mean(const std::vector<double>& all) {
  double sum = 0;
  for (double value : all) sum += value;
  return sum / double(all.size());
}

// Returns the loudness in LUFS.
double loudness(std::shared_ptr<const SoundFile> file) {
  auto [head, low] = hearingFilters(file->rate);
  const auto tenth = std::size_t(file->rate / 10);
  std::vector<float> pairs(2 * tenth);
  std::vector<double> tenths(3);  // silence before the sound
  SoundReader reader(file);
  for (int silent = 0; silent < 3;) {
    std::ranges::fill(pairs, 0.f);
    if (reader.read(pairs.data(), tenth) == 0) ++silent;
    double power = 0;
    for (std::size_t i = 0; i < tenth; ++i) {
      const double heard = low.pass(head.pass(pairs[2 * i]));
      power += 2 * heard * heard;  // measures the left channel, and counts it for both
    }
    tenths.push_back(power / double(tenth));
  }
  std::vector<double> blocks;
  for (std::size_t i = 3; i < tenths.size(); ++i)
    blocks.push_back((tenths[i] + tenths[i - 1] + tenths[i - 2] + tenths[i - 3]) / 4);
  std::erase_if(blocks, [](double block) { return block < 1e-7; });
  std::erase_if(blocks, [least = mean(blocks) / 10](double block) { return block < least; });
  return 10 * std::log10(mean(blocks)) - 0.691;
}

// Returns how much softer the narrator's pauses are than the words, in dB.
double depthOfPauses(const std::shared_ptr<const SoundFile>& file, const Json& words) {
  std::vector<float> pairs(2 * std::size_t(file->frames));
  SoundReader(file).read(pairs.data(), std::size_t(file->frames));
  auto power = [&](double from, double to) {
    double sum = 0;
    const auto last = std::min(std::size_t(to * file->rate), std::size_t(file->frames));
    const auto first = std::min(std::size_t(from * file->rate), last - 1);
    for (std::size_t i = first; i < last; ++i) sum += pairs[2 * i] * pairs[2 * i];
    return sum / double(last - first);
  };
  std::vector<double> spoken, pauses{1e-9};
  for (std::size_t i = 0; i < words.size(); ++i) {
    const double end = words[i][1], next = i + 1 < words.size() ? words[i + 1][0].get<double>() : end;
    if (end > words[i][0]) spoken.push_back(power(words[i][0], end));
    if (next - end > 0.3) pauses.push_back(power(end + 0.1, next - 0.05));
  }
  return 10 * std::log10(mean(spoken) / mean(pauses));
}

}  // namespace

class Loudness : public EngineTest {
 protected:
  void expect(const Path& path, const std::string& name) {
    auto file = openSoundFile(path, Keep::inMemory);
    ASSERT_TRUE(file) << name;
    const bool isLoop = name.find("_lp.") != name.npos, isBackground = name.find("_soft.") != name.npos;
    EXPECT_NEAR(loudness(file), isLoop ? -44 : isBackground ? -30 : -18, 4) << name;
    ++measured;
  }
  int measured = 0;
};

TEST_F(Loudness, IsEqualForVoicesAndEffectsAndLowerForBackgroundSounds) {
  namespace fs = std::filesystem;
  const fs::path built = builtFolder();
  for (auto folder : {built / "resources", built / "world/drawn"}) {
    setFolders({folder, root / "documents", root / "caches", root / "temporary"});
    for (auto& entry : fs::recursive_directory_iterator(folder)) {
      const std::string name = fs::relative(entry.path(), folder), kind = entry.path().extension();
      if (kind == ".mp3" || kind == ".m4a" || kind == ".wav") expect(name, name);
      if (entry.path().parent_path().filename() != "speech" || kind != ".json") continue;
      const Json spoken = Json::parse(*readFile(name));
      ASSERT_TRUE(writeFile(temporary / "spoken", *fromBase64(spoken["mp3"].get<std::string>())));
      expect(temporary / "spoken", name);
      EXPECT_NEAR(loadSound(temporary / "spoken").length().count(), spoken["length"].get<double>() * 1000,
                  100)
          << name;  // the sound is complete
      EXPECT_GT(depthOfPauses(openSoundFile(temporary / "spoken", Keep::inMemory), spoken["words"]), 20)
          << name;  // the narrator speaks only while a word is highlighted
    }
  }
  EXPECT_GT(measured, 700);
}
