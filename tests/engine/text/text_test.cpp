#include "engine/text/text.h"

#include "engine/stage/node.h"

using namespace engine;

TEST(Text, HasLinesOfEqualHeight) {
  struct {
    const char* text;
    double width;
    int lines;
  } cases[] = {
      {"", 0, 0},
      {"", 200, 0},
      {"H", 0, 1},
      {"one\ntwo", 0, 2},
      {"one\r\ntwo\r\n\r\nfour", 0, 4},
      {"नमस्ते", 0, 1},
      {"从前有一只小狐狸", 0, 1},
      {"a b c d", 20, 4},
      {"unbreakable", 30, 5},
  };
  for (auto& row : cases) {
    TextSize size = measure(row.text, {.size = 20, .width = row.width});
    EXPECT_DOUBLE_EQ(size.height, row.lines * 24) << row.text;
    if (row.width || !row.lines) {
      EXPECT_EQ(size.width, row.lines ? row.width : 0) << row.text;
    } else {
      EXPECT_GT(size.width, 0) << row.text;
    }
  }
}

TEST(Text, HasPrefixesAsWideAsInTheWholeLine) {
  std::string line = "AVATAR: To see the last page ";
  double sum = 0;
  for (std::size_t i = 0; i < line.size(); ++i) {
    sum += measure(line.substr(i, 1), {.size = 30}).width;
    EXPECT_NEAR(measure(line.substr(0, i + 1), {.size = 30}).width, sum, 1e-6);
  }
  EXPECT_NEAR(measure(line, {.size = 300}).width, 10 * sum, 1e-6);
}

TEST(Text, IsConvertedToLowerCaseInAnyScript) {
  EXPECT_EQ(lowerCase("Ein ÄPFELCHEN, ЖУК"), "ein äpfelchen, жук");
}

TEST(Text, WithAVeryLongWordIsMeasuredQuickly) {
  EXPECT_LT(measure(std::string(5'000'000, 'W'), {.size = 20, .width = 200}).height, 100'000);
}

TEST(Text, KeepsItsAnchorInPlace) {
  Text label = text("ab").anchor(right).at(100, 50);
  double before = label.width();
  label.text("abcd");
  EXPECT_GT(label.width(), before);
  EXPECT_EQ(label.bounds().right, 100);
  EXPECT_EQ(label.text("").width(), 0);
  EXPECT_EQ(label.text("ab").textSize(32).width(), 2 * before);
  label.remove();
  label.text("gone");
  EXPECT_EQ(label.text(), "ab");
  EXPECT_EQ(Text(rectangle(10, 10)).text("x").text(), "");
}

TEST(Text, ShowsEmojiInTheirColours) {
  Text label = text("\U0001F44B\U0001F600", {.size = 40, .colour = black});
  auto* source = dynamic_cast<Source*>(label.node()->content.get());
  Pixels pixels = source->pixels(source->supported({}));
  for (int half : {0, 1}) {
    int coloured = 0;
    for (int i = 0; i < int(pixels.rgba.size()); ++i)
      coloured += i % pixels.width / (pixels.width / 2 + 1) == half && (pixels.rgba[i] & 0xff) > 128;
    EXPECT_GT(coloured, 200) << half;
  }
}

TEST(Text, IsAlignedByItsWritingDirection) {
  const auto beginsOnTheRight = [](const std::string& words) {
    Text label = text(words, {.size = 20, .width = 200});
    auto* source = dynamic_cast<Source*>(label.node()->content.get());
    const Pixels pixels = source->pixels(source->supported({}));
    const auto inked = std::ranges::find_if(pixels.rgba, [](auto pixel) { return pixel >> 24 > 128; });
    return (inked - pixels.rgba.begin()) % pixels.width > pixels.width / 2;
  };
  EXPECT_FALSE(beginsOnTheRight("cat\ncat cat cat cat cat"));
  EXPECT_TRUE(beginsOnTheRight("חתול\nחתול חתול חתול חתול"));
  EXPECT_FALSE(beginsOnTheRight("חתול"));  // a single line stays on the left, as in other languages
}

TEST(Text, IsNotTooLargeForASmallGraphicsCard) {
  Text label = text("The end", {.size = 40});
  auto* source = dynamic_cast<Source*>(label.node()->content.get());
  EXPECT_EQ(source->pixels(source->supported({40, 1, 0.5, 0})).width, 4096);
}

// The painted letters fill the measured box at any scale.
TEST(Text, FillsItsMeasuredBox) {
  Text label = text("HHH", {.size = 40});
  auto* source = dynamic_cast<Source*>(label.node()->content.get());
  for (double scale : {1.0, 2.5}) {
    Pixels pixels = source->pixels(source->supported({scale, scale, 0.5, 0.25}));
    int first = pixels.width, last = 0;
    for (int y = 0; y < pixels.height; ++y)
      for (int x = 0; x < pixels.width; ++x)
        if (pixels.rgba[std::size_t(y) * pixels.width + x] >> 24 > 128)
          first = std::min(first, x), last = std::max(last, x);
    double inked = (last - first + 1) / scale;
    EXPECT_LT(inked, label.width());
    EXPECT_GT(inked, label.width() * 0.9);
  }
}
