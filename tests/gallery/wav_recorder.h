// Writes a WAV file with everything that an app plays, mixed as by a sound device.
#pragma once

#include <sndfile.h>

#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "engine/sound/output.h"
#include "engine/time/time.h"

class WavRecorder final : public engine::Output {
 public:
  explicit WavRecorder(std::string wavFile) : file_(std::move(wavFile)), last_(engine::now()) {}
  ~WavRecorder() override {
    mix();
    SF_INFO info{.frames = 0, .samplerate = rate, .channels = 1, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
    SNDFILE* file = sf_open(file_.c_str(), SFM_WRITE, &info);
    sf_write_float(file, mixed_.data(), sf_count_t(mixed_.size()));
    sf_close(file);
  }

  void play(long id, const engine::PlaybackState& playback) override {
    mix();
    auto [at, isNew] = playing_.try_emplace(id);
    at->second.now = playback;
    if (isNew) at->second.samples = unpack(playback.sound);
  }
  void stop(long id) override { end(id); }
  void end(long id) override {
    mix();
    playing_.erase(id);
  }

 private:
  static constexpr int rate = 44100;
  struct PlayingSound {
    engine::PlaybackState now;
    std::vector<float> samples;  // of the left channel
  };

  static std::vector<float> unpack(const std::shared_ptr<const engine::SoundFile>& sound) {
    std::vector<float> pairs(std::size_t(2 * sound->frames)), one;
    engine::SoundReader(sound).read(pairs.data(), std::size_t(sound->frames));
    for (std::size_t i = 0; i < pairs.size(); i += 2) one.push_back(pairs[i]);
    return one;
  }

  // Mixes what has played since the last call.
  void mix() {
    const engine::Ms time = engine::now() - last_;
    const auto count = std::size_t(std::llround(engine::now().count() * rate / 1000)) -
                       std::size_t(std::llround(last_.count() * rate / 1000));
    last_ = engine::now();
    const std::size_t start = mixed_.size();
    mixed_.resize(start + count);
    for (auto& [id, one] : playing_) {
      for (std::size_t i = 0; i < count && !one.samples.empty(); ++i) {
        const auto now = one.now.after(engine::Ms(1000.0 * double(i) / rate));
        const auto at = std::size_t(now.position.count() * one.now.sound->rate / 1000);
        if (now.loops && at >= one.samples.size() * std::size_t(now.loops)) break;
        mixed_[start + i] += float(now.volume()) * one.samples[at % one.samples.size()];
      }
      one.now = one.now.after(time);
    }
  }

  std::string file_;
  engine::Ms last_;
  std::map<long, PlayingSound> playing_;
  std::vector<float> mixed_;
};
