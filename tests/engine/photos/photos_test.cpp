#include "engine/photos/photos.h"

#include <QImage>

#include "tests/engine/engine_test.h"

using namespace engine;

class Photos : public EngineTest {
 protected:
  ~Photos() override { setPhotoSources({}); }

  PhotoResult choose(std::optional<Bytes> file, const Path& into) {
    setPhotoSources({.library = [=](auto answer) { answer(file); }});
    std::optional<PhotoResult> result;
    choosePhoto(into, [&](PhotoResult how) { result = how; });
    EXPECT_FALSE(result);
    finishWork();
    return result.value();
  }

  static Bytes number(std::uint32_t value) {
    Bytes bytes;
    for (int i = 0; i < 4; ++i) bytes += char(value >> 8 * i);
    return bytes;
  }

  // Returns a BMP file in black and white. `points` has eight pixels, which are repeated.
  static Bytes bitmap(int width, int height, char points = 0) {
    Bytes rows(std::size_t((width + 31) / 32 * 4 * height), points);
    return "BM" + number(62 + rows.size()) + number(0) + number(62) + number(40) + number(width) +
           number(height) + "\1\0\1\0"s + number(0) + number(rows.size()) + number(0) + number(0) +
           number(2) + number(0) + number(0) + number(0xffffff) + rows;
  }

  std::pair<int, int> sizeOfPng(const Path& file) {
    Bytes bytes = readFile(file).value();
    auto numberAt = [&](int offset) {
      return std::uint8_t(bytes[offset]) * 256 + std::uint8_t(bytes[offset + 1]);
    };
    EXPECT_EQ(bytes.substr(1, 3), "PNG");
    return {numberAt(18), numberAt(22)};
  }
};

TEST_F(Photos, AreStoredUprightAndNotTooLarge) {
  EXPECT_EQ(choose(bitmap(300, 200), documents / "small.png"), PhotoResult::taken);
  EXPECT_EQ(sizeOfPng(documents / "small.png"), std::pair(300, 200));

  EXPECT_EQ(choose(bitmap(4096, 3000), documents / "book/photo.jpg"), PhotoResult::taken);
  Bytes photo = readFile(documents / "book/photo.jpg").value();
  ASSERT_TRUE(photo.starts_with("\xff\xd8"));
  // The orientation as stored by a camera that lay on its side.
  Bytes turned =
      "\xff\xe1\0\x22"s
      "Exif\0\0II*\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0"s;
  EXPECT_EQ(choose(photo.insert(2, turned), documents / "turned.png"), PhotoResult::taken);
  EXPECT_EQ(sizeOfPng(documents / "turned.png"), std::pair(1500, 2048));
}

TEST_F(Photos, InBlackAndWhiteAreScaledToGrey) {
  EXPECT_EQ(choose(bitmap(4096, 2048, '\x55'), documents / "lines.png"), PhotoResult::taken);
  const Bytes file = readFile(documents / "lines.png").value();
  const QImage lines = QImage::fromData(QByteArray(file.data(), qsizetype(file.size())));
  for (int x = 1000; x < 1010; ++x) EXPECT_NEAR(qGray(lines.pixel(x, 500)), 128, 70) << x;
}

TEST_F(Photos, WithoutAPictureNothingChanges) {
  ASSERT_TRUE(writeFile(documents / "photo.jpg", "old"));
  EXPECT_EQ(choose({}, documents / "photo.jpg"), PhotoResult::cancelled);
  EXPECT_TRUE(log.empty());
  EXPECT_EQ(choose("no picture", documents / "photo.jpg"), PhotoResult::failed);
  EXPECT_EQ(readFile(documents / "photo.jpg"), "old");

  EXPECT_TRUE(hasPictureLibrary() && !hasCamera());
  std::optional<PhotoResult> result;
  takePhoto(documents / "photo.jpg", [&](PhotoResult how) { result = how; });
  finishWork();
  EXPECT_EQ(result, PhotoResult::failed);
}
