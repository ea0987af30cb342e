#include "engine/paint/save.h"

#include "engine/stage/drawing.h"
#include "tests/engine/stage/scene.h"

using namespace engine;

namespace {

class Save : public Scene {};

TEST_F(Save, AGroupWithItsMask) {
  Pixels disc{40, 40, {}};
  for (int i = 0; i < 1600; ++i)
    disc.rgba.push_back(std::hypot(i % 40 - 19.5, i / 40 - 19.5) < 15 ? 0xffffffff : 0xff000000);
  ASSERT_TRUE(writeFile(documents / "disc.png", pngOf(disc)));
  rectangle(500, 500).at(200, 200).fill(blue);  // isn't in `face`, so it isn't saved
  Group page = group(), face = group();
  page.at(100, 50).scale(2);
  face.into(page).at(50, 50);
  face.mask(documents / "disc.png");
  rectangle(100, 100).into(face).fill(red);
  Drawing layer = drawing(100, 100).into(face);
  layer.dot(50, 50, {.width = 10, .colour = green});

  Path file = documents / "new/face.png";
  ASSERT_TRUE(savePicture(face, file));
  lookAt(file);
  EXPECT_EQ(seen.width, 80) << "as large as the mask on the screen";
  expectAt(40, 40, green, "the drawing");
  expectAt(20, 40, red, "the face");
  expectAt(2, 2, clear, "behind the mask");

  ASSERT_TRUE(savePicture(face, documents / "face.jpg", {.area = Box{200, 100, 240, 160}, .sharp = true}));
  EXPECT_TRUE(readFile(documents / "face.jpg")->starts_with("\xff\xd8"));
  lookAt(documents / "face.jpg");
  EXPECT_EQ(seen.width, 80);
  EXPECT_EQ(seen.height, 120);
  expectAt(78, 4, white, "a JPEG has a white background");

  // A picture of a clipped group shows the group's whole rectangle, even if its content is smaller.
  Group window = group();
  window.clip(60, 30).at(300, 300);
  rectangle(50, 10).into(window);
  ASSERT_TRUE(savePicture(window, file));
  lookAt(file);
  EXPECT_EQ(seen.width, 60);
  EXPECT_EQ(seen.height, 30);
}

TEST_F(Save, TheScreenAsAPictureOnTheStage) {
  Object spot = rectangle(200, 200).at(300, 300).fill(red);
  Object screen = pictureOfScreen();
  spot.remove();
  look();
  expectAt(300, 300, red, "it shows what was there");
  screen.filter(Filter::darken, 0.4).filter(Filter::blur, 10);
  look();
  expectAt(300, 300, {0.4, 0, 0}, "darker");
  ASSERT_TRUE(savePicture({}, documents / "screen.png"));
  lookAt(documents / "screen.png");
  EXPECT_EQ(seen.width, 1024);
  expectAt(300, 300, {0.4, 0, 0}, "in the file too");
}

TEST_F(Save, IntoTheUsersPicturesOrReportsTheFailure) {
  Object spot = circle(20).at(100, 100);
  EXPECT_FALSE(saveToLibrary(spot)) << "there is no such folder";
  std::string pictures = root / "Pictures of mine";
  setFolders({.documents = root / "documents", .pictures = pictures});
  setUnixTime(1700000000);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(saveToLibrary(spot));
  auto names = [&] {
    std::vector<std::string> all;
    for (auto& entry : std::filesystem::directory_iterator(pictures)) all.push_back(entry.path().filename());
    std::ranges::sort(all);
    return all;
  };
  ASSERT_EQ(names().size(), 3u) << "each under a name of its own";
  EXPECT_TRUE(names()[0].starts_with("Storymint 2023-11-1")) << names()[0];
  EXPECT_TRUE(names()[0].ends_with(" (2).png")) << names()[0];

  for (auto operation : {"write", "sync", "rename"}) {
    static std::string_view failing;
    failing = operation;
    setFaultInjector(
        [](std::string_view what, std::string_view) { return what == failing ? Fault::fail : Fault::none; });
    log.clear();
    EXPECT_FALSE(saveToLibrary(spot)) << operation;
    EXPECT_EQ(log.size(), 1u) << operation;
    EXPECT_FALSE(savePicture(spot, documents / "spot.png")) << operation;
    setFaultInjector(nullptr);
    EXPECT_EQ(names().size(), 3u) << "nothing unfinished is left";
    EXPECT_FALSE(fileExists(documents / "spot.png"));
  }
  EXPECT_FALSE(savePicture(spot, documents / "none.png", {.area = Box{5, 5, 5, 5}}));
  EXPECT_FALSE(savePicture(group(), documents / "none.png")) << "it is empty";
}

}  // namespace
