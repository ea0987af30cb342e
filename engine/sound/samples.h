// Decodes sound files. The format is detected by the content: wav, aiff, mp3, ogg, flac and all else that
// libsndfile reads.
#pragma once

#include <memory>

#include "engine/files/files.h"

namespace engine {

// An open sound file, not yet decoded. Any number of readers can use it at once, on any thread.
struct SoundFile {
  Bytes bytes{};  // the file's content
  int file = -1;  // a file descriptor instead of `bytes`, for long sounds
  std::int64_t size = 0;
  // Some MP3 files lack the header that contains their length (mp3.h). For such a file, this is a new header,
  // which the decoder reads before the file.
  Bytes missingHeader{};
  // For a file with a new header: where its sound starts, after any titles and pictures. Otherwise 0.
  std::int64_t start = 0;
  std::int64_t frames = 0;
  int rate = 1;  // frames per second

  // Reads only the file itself, not `missingHeader`.
  std::int64_t read(void* into, std::int64_t count, std::int64_t offset) const;
  Ms length() const { return Ms(1000.0 * double(frames) / rate); }

  SoundFile() = default;
  SoundFile(const SoundFile&) = delete;
  SoundFile& operator=(const SoundFile&) = delete;
  ~SoundFile();
};

enum class Keep { inMemory, onDisk };

// Returns null if the file is missing or contains no sound; the log has the reason.
std::shared_ptr<const SoundFile> openSoundFile(const Path& path, Keep keep);

struct Decoder;

// Decodes a sound file to stereo. A frame is a pair of samples.
class SoundReader {
 public:
  explicit SoundReader(std::shared_ptr<const SoundFile> file);
  ~SoundReader();
  SoundReader(const SoundReader&) = delete;
  SoundReader& operator=(const SoundReader&) = delete;

  void seek(std::int64_t frame);
  std::size_t read(float* pairs, std::size_t frames);  // returns less than `frames` only at the end

 private:
  std::shared_ptr<const SoundFile> file_;
  std::unique_ptr<Decoder> decoder_;
  std::vector<float> samples_;
};

}  // namespace engine
