#include "engine/sound/mp3.h"

#include <algorithm>
#include <array>

namespace engine {
namespace {

constexpr int headerSize = 4;

// The header of an MP3 frame (MPEG audio, layer III).
struct FrameHeader {
  std::array<unsigned char, headerSize> bytes{};

  bool valid() const {
    return bytes[0] == 0xFF && (bytes[1] & 0xE6) == 0xE2 && version() != 1 && rate() != 0 && size() != 0;
  }
  bool isLike(const FrameHeader& other) const {
    return (bytes[1] & 0xFE) == (other.bytes[1] & 0xFE) && ((bytes[2] ^ other.bytes[2]) & 0x0C) == 0;
  }
  std::int64_t size() const {
    static constexpr int rates[][16] = {
        {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0},
        {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 0}};
    const int kilobits = rates[isMpeg1()][bytes[2] >> 4];
    return kilobits ? (isMpeg1() ? 144 : 72) * 1000 * kilobits / rate() + (bytes[2] >> 1 & 1) : 0;
  }
  // If the frame contains the file's length, the word "Xing" or "Info" is at this offset in the frame.
  std::size_t xingOffset() const {
    const bool mono = bytes[3] >> 6 == 3;
    return headerSize + (isMpeg1() ? (mono ? 17 : 32) : (mono ? 9 : 17));
  }

 private:
  int version() const { return bytes[1] >> 3 & 3; }  // 3: MPEG 1, 2: MPEG 2, 0: MPEG 2.5
  bool isMpeg1() const { return version() == 3; }
  int rate() const {
    static constexpr int rates[] = {44100, 48000, 32000, 0};
    return rates[bytes[2] >> 2 & 3] / (isMpeg1() ? 1 : version() == 2 ? 2 : 4);
  }
};

FrameHeader headAt(const SoundFile& file, std::int64_t offset) {
  FrameHeader head;
  return file.read(head.bytes.data(), headerSize, offset) == headerSize ? head : FrameHeader{};
}

// Returns where the sound starts: after the ID3 tag with titles and pictures, if there is one.
std::int64_t soundStart(const SoundFile& file) {
  std::array<unsigned char, 10> tag{};
  if (file.read(tag.data(), tag.size(), 0) < std::int64_t(tag.size())) return 0;
  if (!std::equal(tag.begin(), tag.begin() + 3, "ID3")) return 0;
  return 10 + (tag[6] << 21 | tag[7] << 14 | tag[8] << 7 | tag[9]);
}

bool containsLength(const SoundFile& file, std::int64_t offset, const FrameHeader& head) {
  Bytes name(4, '\0');
  file.read(name.data(), 4, offset + std::int64_t(head.xingOffset()));
  return name == "Xing" || name == "Info";
}

}  // namespace

void addMissingLength(SoundFile& file) {
  const std::int64_t start = soundStart(file);
  std::int64_t offset = start;
  const FrameHeader first = headAt(file, offset);
  if (!first.valid() || containsLength(file, offset, first)) return;
  std::uint32_t frames = 0;
  for (FrameHeader head = first; head.valid() && head.isLike(first); head = headAt(file, offset)) {
    offset += head.size();
    ++frames;
  }
  if (frames < 2) return;  // it only looked like an MP3

  FrameHeader head = first;
  // The new frame, which contains the file's length, is like the first one. But it has no checksum, and its
  // bit rate makes it large enough for `content`.
  head.bytes[1] |= 1;
  head.bytes[2] = static_cast<unsigned char>(0x90 | (head.bytes[2] & 0x0C));
  Bytes lengthFrame(std::size_t(head.size()), '\0');
  std::copy(head.bytes.begin(), head.bytes.end(), lengthFrame.begin());
  const char content[] = {
      'X',         'i', 'n', 'g', 0, 0, 0, 1, char(frames >> 24), char(frames >> 16), char(frames >> 8),
      char(frames)};
  std::ranges::copy(content, lengthFrame.begin() + std::ptrdiff_t(head.xingOffset()));
  file.missingHeader = lengthFrame;
  file.start = start;
}

}  // namespace engine
