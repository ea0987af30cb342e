// What a sound file holds, told by its content: wav, aiff, mp3, ogg, flac and whatever else libsndfile reads.
#pragma once

#include <memory>

#include "engine/files/files.h"

namespace engine {

// A sound file as it was when opened. Any number of readers at once, on any thread.
struct SoundFile {
  Bytes bytes{};  // as packed as on the disk: a minute of music is a megabyte
  int file = -1;  // instead of them, for what is long
  std::int64_t size = 0;
  Bytes before{};          // is read first: what the file should have told itself
  std::int64_t start = 0;  // where it is read from then
  std::int64_t frames = 0;
  int rate = 1;  // frames a second

  std::int64_t read(void* into, std::int64_t count, std::int64_t at) const;  // as on the disk
  Ms length() const { return Ms(1000.0 * double(frames) / rate); }

  SoundFile() = default;
  SoundFile(const SoundFile&) = delete;
  SoundFile& operator=(const SoundFile&) = delete;
  ~SoundFile();
};

enum class Keep { inMemory, onDisk };

// Nothing when there is no such file, or no sound in it. The log says why.
std::shared_ptr<const SoundFile> openSoundFile(const Path& path, Keep keep);

struct Unpacking;

// Unpacks a sound file in stereo; a frame is a pair of samples.
class SoundReader {
 public:
  explicit SoundReader(std::shared_ptr<const SoundFile> file);
  ~SoundReader();
  SoundReader(const SoundReader&) = delete;
  SoundReader& operator=(const SoundReader&) = delete;

  void seek(std::int64_t frame);
  std::size_t read(float* pairs, std::size_t frames);  // fewer than asked for only at the end

 private:
  std::shared_ptr<const SoundFile> file_;
  std::unique_ptr<Unpacking> unpacking_;
  std::vector<float> samples_;
};

}  // namespace engine
