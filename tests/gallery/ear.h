// Hears what an app plays, all sounds together as a device would play them, and keeps it as a wav file.
#pragma once

#include <sndfile.h>

#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "engine/sound/output.h"
#include "engine/time/time.h"

// Mixes the playing sounds into `heard_`, as far as the engine's clock has moved. Each change to
// `playing_` must come after a call of listen(), or the change would also affect time that has
// already passed. The file is written only on destruction.
class Ear final : public engine::Output {
 public:
  explicit Ear(std::string wavFile) : file_(std::move(wavFile)), last_(engine::now()) {}
  ~Ear() override {
    listen();
    SF_INFO info{.frames = 0, .samplerate = rate, .channels = 1, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
    SNDFILE* file = sf_open(file_.c_str(), SFM_WRITE, &info);
    sf_write_float(file, heard_.data(), sf_count_t(heard_.size()));
    sf_close(file);
  }

  void play(long id, const engine::Sounding& sounding) override {
    listen();
    // A known id gets the new state but keeps its samples, so a sound is unpacked once.
    auto [at, isNew] = playing_.try_emplace(id);
    at->second.now = sounding;
    if (isNew) at->second.samples = unpack(sounding.sound);
  }
  void stop(long id) override { end(id); }
  void end(long id) override {
    listen();
    playing_.erase(id);
  }

 private:
  static constexpr int rate = 44100;
  struct One {
    engine::Sounding now;
    std::vector<float> samples;  // the left ear's; both hear the same
  };

  static std::vector<float> unpack(const std::shared_ptr<const engine::SoundFile>& sound) {
    std::vector<float> pairs(std::size_t(2 * sound->frames)), one;
    engine::SoundReader(sound).read(pairs.data(), std::size_t(sound->frames));
    for (std::size_t i = 0; i < pairs.size(); i += 2) one.push_back(pairs[i]);
    return one;
  }

  // What was to be heard since the last time.
  void listen() {
    const engine::Ms time = engine::now() - last_;
    // Subtracts rounded totals instead of rounding each interval, so errors don't add up: steps of
    // 1 ms give 44 samples, and now and then 45.
    const auto count = std::size_t(std::llround(engine::now().count() * rate / 1000)) -
                       std::size_t(std::llround(last_.count() * rate / 1000));
    last_ = engine::now();
    const std::size_t start = heard_.size();
    heard_.resize(start + count);
    for (auto& [id, one] : playing_) {
      for (std::size_t i = 0; i < count && !one.samples.empty(); ++i) {
        const auto now = one.now.after(engine::Ms(1000.0 * double(i) / rate));
        // Converts to the sound's own rate: 10 ms into a sound with 22050 samples per second is
        // sample 220.
        const auto at = std::size_t(now.at.count() * one.now.sound->rate / 1000);
        // With 0 loops the sound repeats until it is ended.
        if (now.loops && at >= one.samples.size() * std::size_t(now.loops)) break;
        heard_[start + i] += float(now.volume()) * one.samples[at % one.samples.size()];
      }
      one.now = one.now.after(time);
    }
  }

  std::string file_;
  engine::Ms last_;
  std::map<long, One> playing_;
  std::vector<float> heard_;
};
