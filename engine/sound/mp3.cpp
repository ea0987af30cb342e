#include "engine/sound/mp3.h"

#include <algorithm>
#include <array>

namespace engine {
namespace {

constexpr int headerSize = 4;

// The head of a frame of layer III, the one that mp3 is named after.
struct Head {
  std::array<unsigned char, headerSize> bytes{};

  bool valid() const {
    return bytes[0] == 0xFF && (bytes[1] & 0xE6) == 0xE2 && version() != 1 && rate() != 0 && size() != 0;
  }
  bool isLike(const Head& other) const {
    return (bytes[1] & 0xFE) == (other.bytes[1] & 0xFE) && ((bytes[2] ^ other.bytes[2]) & 0x0C) == 0;
  }
  std::int64_t size() const {
    static constexpr int rates[][16] = {
        {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0},
        {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 0}};
    const int kilobits = rates[isFirst()][bytes[2] >> 4];
    return kilobits ? (isFirst() ? 144 : 72) * 1000 * kilobits / rate() + (bytes[2] >> 1 & 1) : 0;
  }
  // Where a frame that tells the length has its name.
  std::size_t name() const {
    const bool mono = bytes[3] >> 6 == 3;
    return headerSize + (isFirst() ? (mono ? 17 : 32) : (mono ? 9 : 17));
  }

 private:
  int version() const { return bytes[1] >> 3 & 3; }  // 3: MPEG 1, 2: MPEG 2, 0: MPEG 2.5
  bool isFirst() const { return version() == 3; }
  int rate() const {
    static constexpr int rates[] = {44100, 48000, 32000, 0};
    return rates[bytes[2] >> 2 & 3] / (isFirst() ? 1 : version() == 2 ? 2 : 4);
  }
};

Head headAt(const SoundFile& file, std::int64_t at) {
  Head head;
  return file.read(head.bytes.data(), headerSize, at) == headerSize ? head : Head{};
}

// Titles and pictures may stand before the sound.
std::int64_t beginning(const SoundFile& file) {
  std::array<unsigned char, 10> tag{};
  if (file.read(tag.data(), tag.size(), 0) < std::int64_t(tag.size())) return 0;
  if (!std::equal(tag.begin(), tag.begin() + 3, "ID3")) return 0;
  return 10 + (tag[6] << 21 | tag[7] << 14 | tag[8] << 7 | tag[9]);
}

bool tellsLength(const SoundFile& file, std::int64_t at, const Head& head) {
  Bytes name(4, '\0');
  file.read(name.data(), 4, at + std::int64_t(head.name()));
  return name == "Xing" || name == "Info";
}

}  // namespace

void addMissingLength(SoundFile& file) {
  const std::int64_t start = beginning(file);
  std::int64_t at = start;
  const Head first = headAt(file, at);
  if (!first.valid() || tellsLength(file, at, first)) return;
  std::uint32_t frames = 0;
  for (Head head = first; head.valid() && head.isLike(first); head = headAt(file, at)) {
    at += head.size();
    ++frames;
  }
  if (frames < 2) return;  // it only looked like one

  Head head = first;
  head.bytes[1] |= 1;  // without a checksum
  head.bytes[2] =
      static_cast<unsigned char>(0x90 | (head.bytes[2] & 0x0C));  // large enough for what it tells
  Bytes told(std::size_t(head.size()), '\0');
  std::copy(head.bytes.begin(), head.bytes.end(), told.begin());
  const char content[] = {
      'X',         'i', 'n', 'g', 0, 0, 0, 1, char(frames >> 24), char(frames >> 16), char(frames >> 8),
      char(frames)};
  std::ranges::copy(content, told.begin() + std::ptrdiff_t(head.name()));
  file.before = told;
  file.start = start;
}

}  // namespace engine
