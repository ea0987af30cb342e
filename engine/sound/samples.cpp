#include "engine/sound/samples.h"

#include <fcntl.h>
#include <sndfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "engine/files/disk.h"
#include "engine/sound/mp3.h"

namespace engine {

SoundFile::~SoundFile() {
  if (file >= 0) close(file);
}

std::int64_t SoundFile::read(void* into, std::int64_t count, std::int64_t offset) const {
  count = std::clamp<std::int64_t>(size - offset, 0, count);
  if (file >= 0) return std::max<std::int64_t>(0, pread(file, into, std::size_t(count), offset));
  std::memcpy(into, bytes.data() + offset, std::size_t(count));
  return count;
}

struct Decoder {
  const SoundFile& file;
  sf_count_t position = 0;
  SF_INFO info{};
  SNDFILE* sound = nullptr;

  explicit Decoder(const SoundFile& packed) : file(packed) {
    static SF_VIRTUAL_IO access{.get_filelen = [](void* self) -> sf_count_t { return of(self).size(); },
                                .seek = [](sf_count_t by, int from, void* self) -> sf_count_t {
                                  auto& [file, position, info, sound] = of(self);
                                  position = std::clamp<sf_count_t>(by + (from == SEEK_CUR   ? position
                                                                          : from == SEEK_END ? of(self).size()
                                                                                             : 0),
                                                                    0, of(self).size());
                                  return position;
                                },
                                .read = [](void* into, sf_count_t size, void* self) -> sf_count_t {
                                  return of(self).read(into, size);
                                },
                                .write = [](const void*, sf_count_t, void*) -> sf_count_t { return 0; },
                                .tell = [](void* self) -> sf_count_t { return of(self).position; }};
    sound = sf_open_virtual(&access, SFM_READ, &info, this);
  }
  ~Decoder() {
    if (sound) sf_close(sound);
  }
  static Decoder& of(void* self) { return *static_cast<Decoder*>(self); }

  sf_count_t size() const { return sf_count_t(file.missingHeader.size()) + file.size - file.start; }
  sf_count_t read(void* into, sf_count_t count) {
    const auto headerSize = sf_count_t(file.missingHeader.size());
    if (position < headerSize) {
      count = std::min(count, headerSize - position);
      std::memcpy(into, file.missingHeader.data() + position, std::size_t(count));
    } else {
      count = file.read(into, count, file.start + position - headerSize);
    }
    position += count;
    return count;
  }
};

std::shared_ptr<const SoundFile> openSoundFile(const Path& path, Keep keep) {
  auto absolutePath = fullPath(path);
  if (!absolutePath) return {};
  auto sound = std::make_shared<SoundFile>();
  sound->file = open(absolutePath->c_str(), O_RDONLY | O_CLOEXEC);
  struct stat info;
  if (sound->file < 0 || fstat(sound->file, &info) != 0) {
    disk::logFailure("play " + disk::nameOf(path));
    return {};
  }
  sound->size = info.st_size;
  if (keep == Keep::inMemory) {
    sound->bytes.resize(info.st_size);
    sound->size = std::max<ssize_t>(0, pread(sound->file, sound->bytes.data(), info.st_size, 0));
    close(std::exchange(sound->file, -1));
  }
  addMissingLength(*sound);
  Decoder first(*sound);
  if (!first.sound || first.info.channels < 1 || first.info.samplerate < 1) {
    print("Can't play " + disk::nameOf(path) + ": it is not a sound, or its format is not supported");
    return {};
  }
  sound->frames = first.info.frames;
  // SF_COUNT_MAX means that the length is unknown. For example, an Ogg file stores it at the end, which a
  // truncated file lacks.
  if (sound->frames == SF_COUNT_MAX) {
    std::vector<float> piece(4096 * std::size_t(first.info.channels));
    sound->frames = 0;
    while (auto got = std::max<sf_count_t>(0, sf_readf_float(first.sound, piece.data(), 4096)))
      sound->frames += got;
  }
  sound->rate = first.info.samplerate;
  return sound;
}

SoundReader::SoundReader(std::shared_ptr<const SoundFile> file)
    : file_(std::move(file)), decoder_(std::make_unique<Decoder>(*file_)) {}
SoundReader::~SoundReader() = default;

void SoundReader::seek(std::int64_t frame) {
  if (decoder_->sound) sf_seek(decoder_->sound, std::clamp<sf_count_t>(frame, 0, file_->frames), SEEK_SET);
}

std::size_t SoundReader::read(float* pairs, std::size_t frames) {
  if (!decoder_->sound) return 0;
  auto channels = std::size_t(decoder_->info.channels);
  samples_.resize(frames * channels);
  auto got = std::size_t(std::max<sf_count_t>(0, sf_readf_float(decoder_->sound, samples_.data(), frames)));
  for (std::size_t i = 0; i < got; ++i) {
    pairs[2 * i] = samples_[i * channels];
    pairs[2 * i + 1] = samples_[i * channels + (channels > 1)];
  }
  return got;
}

}  // namespace engine
