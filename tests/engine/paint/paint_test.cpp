// Checks the pixels of offscreen rendering.
#include "engine/paint/surface.h"

#include <cmath>
#include <filesystem>
#include <thread>

#include "engine/data/cipher.h"
#include "engine/stage/node.h"
#include "engine/time/time.h"
#include "engine/touch/touch.h"

using namespace engine;

namespace {

// Colours as in `Pixels`: the lowest byte is red, the highest is the opacity.
constexpr std::uint32_t red = 0xff0000ff, green = 0xff00ff00, blue = 0xffff0000;
constexpr Colour pureRed{1, 0, 0}, pureGreen{0, 1, 0}, pureBlue{0, 0, 1};

class Paint : public testing::Test {
 protected:
  void SetUp() override {
    folder_ = testing::TempDir() + "storymint-paint-" + std::to_string(getpid());
    setFolders({folder_ + "/resources", folder_ + "/documents", folder_ + "/caches", folder_ + "/temporary"});
    listening_ = onPrint([this](std::string_view line) { log.emplace_back(line); });
  }
  void TearDown() override {
    listening_.remove();
    std::filesystem::remove_all(folder_);
  }

  // Returns a PNG file with these colours in its upper and lower half.
  static Bytes png(int width, int height, std::uint32_t above, std::uint32_t below) {
    Pixels pixels{width, height, std::vector<std::uint32_t>(std::size_t(width) * height, above)};
    std::fill(pixels.rgba.begin() + pixels.rgba.size() / 2, pixels.rgba.end(), below);
    return pngOf(pixels);
  }
  static Path save(const char* name, const Bytes& bytes) {
    EXPECT_TRUE(writeFile(documents / name, bytes));
    return documents / name;
  }

  // Saves a picture of a white disc on a black background.
  static Path saveDisc() {
    Pixels grey{100, 100, {}};
    for (int y = 0; y < 100; ++y)
      for (int x = 0; x < 100; ++x)
        grey.rgba.push_back(std::hypot(x - 49.5, y - 49.5) < 40 ? 0xffffffff : 0xff000000);
    return save("mask.png", pngOf(grey));
  }

  void look(double scale = 1) { screen = screenPixels(scale); }
  std::uint32_t at(double x, double y) const {
    return screen.rgba[std::size_t(y) * screen.width + std::size_t(x)];
  }
  void expectAt(double x, double y, Colour colour, const char* what) const {
    std::uint32_t seen = at(x, y);
    double wanted[] = {colour.r, colour.g, colour.b};
    for (int i = 0; i < 3; ++i)
      EXPECT_NEAR(seen >> i * 8 & 255, wanted[i] * 255, 2) << what << ", channel " << i;
  }

  Pixels screen;
  std::vector<std::string> log;
  Listener listening_;

 private:
  std::string folder_;
};

TEST_F(Paint, ShapesAreFilledStrokedAndBlended) {
  rectangle(100, 100).at(50, 50).fill(pureRed);
  rectangle(50, 100).at(50, 50).fill(pureBlue).alpha(0.5);
  rectangle(100, 100).at(150, 50).fill(Gradient{black, white});
  rectangle(100, 100).at(250, 50).fill(grey(0.5));
  rectangle(20, 100).at(220, 50).fill(Colour{0.25, 0.75, 0}).blend(Blend::add);
  rectangle(20, 100).at(250, 50).fill(Colour{0.5, 1, 0}).blend(Blend::multiply);
  rectangle(20, 100).at(280, 50).fill(white).alpha(0.5).blend(Blend::erase);
  circle(50).at(350, 50).fill(pureGreen).stroke(pureRed, 10);
  rectangle(100, 100).at(450, 50).stroke(pureBlue, 10).fill(clear);
  look();
  struct Case {
    double x, y;
    Colour colour;
    const char* what;
  };
  for (auto& [x, y, colour, what] : std::vector<Case>{{10, 50, pureRed, "a rectangle"},
                                                      {50, 50, {0.5, 0, 0.5}, "half a rectangle above it"},
                                                      {150, 25, grey(0.25), "a gradient"},
                                                      {220, 50, {0.75, 1, 0.5}, "adding"},
                                                      {250, 50, {0.25, 0.5, 0}, "multiplying"},
                                                      {280, 50, grey(0.25), "erasing"},
                                                      {350, 50, pureGreen, "a circle"},
                                                      {302, 50, pureRed, "its stroke"},
                                                      {306, 12, black, "beside it"},
                                                      {402, 2, pureBlue, "a frame's corner"},
                                                      {450, 50, black, "inside the frame"}})
    expectAt(x, y, colour, what);
}

TEST_F(Paint, PicturesAreRotatedAndMirrored) {
  Path file = save("flag.png", png(20, 20, red, green));
  picture(file).at(10, 10);
  picture(file).at(50, 10).yScale(-1);
  picture(file).at(90, 10).rotation(90);
  picture(file, 100, 200).at(200, 100).tint({0.5, 1, 1});
  look();
  EXPECT_EQ(at(10, 3), red);
  EXPECT_EQ(at(10, 17), green);
  EXPECT_EQ(at(50, 3), green);
  EXPECT_EQ(at(97, 10), red);
  EXPECT_EQ(at(83, 10), green);
  expectAt(200, 40, {0.5, 0, 0}, "tinted");
}

// To save time, the painter skips the transparent corners of a rotated picture. A dot near such a corner has
// a soft edge, one pixel of the picture wide. This edge must not be cut off.
TEST_F(Paint, RotatedPicturesAreComplete) {
  constexpr int side = 16, size = 20;
  using Dots = std::vector<std::pair<int, int>>;
  for (const Dots& dots : {Dots{{8, 3}}, {{1, 1}, {14, 14}}, {{14, 2}, {3, 14}}, {{7, 1}, {14, 9}, {1, 5}}}) {
    Pixels pixels{side, side, std::vector<std::uint32_t>(side * side)};
    for (auto [x, y] : dots) pixels.rgba[std::size_t(y * side + x)] = ~0u;
    Object seen = picture(save("dots.png", pngOf(pixels))).at(500, 350).scale(size).rotation(30);
    look();
    const Matrix transform = Matrix::pose(500, 350, 30, size, size) * Matrix::shift(-side / 2.0, -side / 2.0);
    for (auto [x, y] : dots)
      for (double right : {-0.75, 0.0, 0.75})
        for (double down : {-0.75, 0.0, 0.75}) {
          auto [px, py] = transform(x + 0.5 + right, y + 0.5 + down);
          const double left = (right ? 0.25 : 1) * (down ? 0.25 : 1);
          EXPECT_NEAR(at(px, py) & 255, 255 * left, 20) << x << ' ' << y << ' ' << right << ' ' << down;
        }
    seen.remove();
  }
}

// Clipping a picture at a corner of the screen must not distort the rest, as it once did at these positions.
TEST_F(Paint, LargePicturesAreNotDistorted) {
  Object flag = picture(save("flag.png", png(20, 20, red, green)));
  struct Case {
    double x, y, turn, size, resolution;
  };
  for (auto [x, y, turn, size, resolution] :
       {Case{900, 100, 150, 200, 1}, {840, 440, 340, 50, 2}, {670, 270, 170, 60, 2}}) {
    flag.at(x, y).rotation(turn).scale(size, size * 0.85);
    look(resolution);
    const double across = std::cos(turn * M_PI / 180), down = std::sin(turn * M_PI / 180);
    int bent = 0;
    for (double py = 5; py < canvasHeight; py += 10)
      for (double px = 5; px < canvasWidth; px += 10) {
        const double right = std::abs((px - x) * across + (py - y) * down),
                     below = (py - y) * across - (px - x) * down;
        if (right > size * 9.9 || std::abs(below) > size * 8.4 || std::abs(below) < size) continue;
        bent += at(px * resolution, py * resolution) != (below > 0 ? green : red);
      }
    EXPECT_EQ(bent, 0) << turn;
  }
}

TEST_F(Paint, MaskedPartsAreHiddenAndTakeNoTouches) {
  int touches = 0;
  Group page = group().at(300, 300);
  page.mask(saveDisc());
  rectangle(400, 400).into(page).fill(pureRed).onPress([&] { ++touches; });
  auto isOpen = [&](double x, double y) {
    int before = touches;
    touchEvent(1, Phase::began, x, y);
    touchEvent(1, Phase::ended, x, y);
    look();
    EXPECT_EQ(touches > before, at(x, y) == red) << x << ", " << y;
    return touches > before;
  };
  EXPECT_TRUE(isOpen(330, 300));
  EXPECT_FALSE(isOpen(360, 300));
  move(page, {.maskXScale = 2}, 10ms);
  runFrame(16ms);
  EXPECT_TRUE(isOpen(360, 300));
  EXPECT_FALSE(isOpen(300, 360));
  page.maskAt(0, 50);
  EXPECT_TRUE(isOpen(300, 360));
  page.unmask();
  EXPECT_TRUE(isOpen(450, 300));
}

TEST_F(Paint, MasksNestToAnyDepth) {
  Path disc = saveDisc();
  rectangle(1024, 684).at(512, 342).fill(pureBlue);
  Group inside = group();
  inside.at(300, 300);
  for (int i = 0; i < 7; ++i) {  // each mask is a little further to the right
    inside.mask(disc, 10 * i, 0);
    Group next = group();
    next.into(inside);
    inside = next;
  }
  rectangle(400, 400).into(inside).fill(pureRed);
  Group window = group();
  window.clip(100, 50);
  window.at(600, 300).rotation(90);
  rectangle(400, 400).into(window).fill(pureGreen);
  look();
  EXPECT_EQ(at(330, 300), red) << "inside all seven";
  EXPECT_EQ(at(312, 300), blue) << "outside the last";
  EXPECT_EQ(at(345, 300), blue) << "outside the first";
  EXPECT_EQ(at(600, 340), green);
  EXPECT_EQ(at(640, 300), blue);
}

TEST_F(Paint, AFileMayBeChangedOrDeletedAfterLoading) {
  Path file = save("page.png", png(10, 10, red, red));
  auto first = picture(file).at(5, 5);
  EXPECT_EQ(pictureSource(file), pictureSource(file)) << "one copy for all";
  save("page.png", png(10, 10, green, green));
  auto second = picture(file).at(25, 5);
  std::filesystem::remove(*fullPath(file));
  look();
  EXPECT_EQ(at(5, 5), red);
  EXPECT_EQ(at(25, 5), green);

  log.clear();
  EXPECT_FALSE(picture(file).loaded());
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(Paint, DamagedPicturesAreRefusedAtOnce) {
  Bytes whole = png(30, 30, red, green), changed = whole,
        jpeg = *fromBase64(
            "/9j/4AAQSkZJRgABAQAAAQABAAD/"
            "2wBDABsSFBcUERsXFhceHBsgKEIrKCUlKFE6PTBCYFVlZF9VXVtqeJmBanGQc1tdhbWGkJ6jq62rZ4C8ybqm"
            "x5moq6T/wAALCAAQACABAREA/8QAFgABAQEAAAAAAAAAAAAAAAAAAAcG/8QAFBABAAAAAAAAAAAAAAAAAAAAAP/"
            "aAAgBAQAAPwDTCZimCZj/2Q==");
  changed[changed.size() / 2] ^= 1;
  std::vector<Bytes> damaged{"", "text", changed};
  for (std::size_t size = 0; size < whole.size(); size += 7) damaged.push_back(whole.substr(0, size));
  for (std::size_t size = 0; size < jpeg.size(); size += 7) damaged.push_back(jpeg.substr(0, size));
  for (auto& bytes : damaged) {
    log.clear();
    EXPECT_FALSE(picture(save("damaged.png", bytes)).loaded()) << bytes.size() << " bytes";
    EXPECT_EQ(log.size(), 1u);
  }

  // This JPEG file has the name of a PNG file, but is read by its content. The left half of its picture is
  // white. Its Exif data rotate the picture, so that the upper half is white.
  auto photo = picture(
      save("photo.png", jpeg.substr(0, 2) +
                            "\xff\xe1\0\x22"
                            "Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0"s +
                            jpeg.substr(2)));
  ASSERT_TRUE(photo.loaded());
  photo.at(8, 16);
  look();
  EXPECT_EQ(photo.width(), 16);
  EXPECT_EQ(photo.height(), 32);
  expectAt(8, 4, white, "its upper half");
  expectAt(8, 28, black, "its lower half");
}

TEST_F(Paint, TheLargerFileIsUsedForHighResolutions) {
  Path file = save("sign.png", png(10, 10, red, red));
  save("sign@2x.png", png(20, 20, green, green));
  auto sign = picture(file).at(5, 5);
  EXPECT_EQ(sign.width(), 10);
  look();
  EXPECT_EQ(at(5, 5), red);
  look(2);
  EXPECT_EQ(at(10, 10), green);
}

TEST_F(Paint, NoPictureIsTooLargeForASmallGraphicsCard) {
  auto photo = pictureSource(save("photo.png", png(4608, 2, red, red)));
  EXPECT_EQ(photo->pixels(photo->supported({})).width, 4096);
}

// When a picture on the screen is enlarged, it is shown in its lower resolution until the higher one is
// decoded.
TEST_F(Paint, HigherResolutionsAreDecodedInTheBackground) {
  Path file = save("page.png", png(10, 10, red, red));
  save("page@2x.png", png(20, 20, green, green));
  PreloadedPicture prepared = preloadPicture(file);
  auto page = picture(file).at(5, 5);
  look();
  EXPECT_EQ(at(5, 5), red);
  page.scale(2).at(10, 10);
  auto source = pictureSource(file);
  while (!source->ready(source->supported({2, 2}))) std::this_thread::yield();
  look();
  EXPECT_EQ(at(5, 5), green);
  EXPECT_FALSE(preloadPicture("missing.png"));
}

TEST_F(Paint, APictureIsDecodedThoughItIsShownInTwoSizes) {
  auto page = pictureSource(save("page.png", png(1024, 1024, red, red)));
  const auto medium = page->supported({0.5, 0.5}), large = page->supported({1, 1});
  int frames = 0;  // each frame asks for both resolutions
  while (!page->ready(medium) && !page->ready(large) && ++frames < 5000) std::this_thread::sleep_for(1ms);
  EXPECT_LT(frames, 5000);
}

}  // namespace
