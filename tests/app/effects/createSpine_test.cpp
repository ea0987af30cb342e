#include "app/effects/createSpine.h"
#include "app/creator/decryptfile.h"
#include "app/effects/recorded.h"
#include "app/toast.h"
#include "tests/support/app.h"

using namespace app;

namespace {

SpineConfig crab() {
  return {.jsonPath = "spine_example/crab/skeleton.json",
          .assetsPath = "spine_example/crab/Images",
          .sourcePath = resources,
          .x = 300,
          .y = 400,
          .animation = "walk"};
}

// Returns the positions of the character's pictures.
std::string pose() {
  std::string positions;
  for (auto& part : inside::allObjects()) positions += std::to_string(part.bounds.left) + " ";
  return positions;
}

}  // namespace

TEST(CreateSpine, WalksFreezesAndLeavesNothing) {
  inApp([] {
    Spine walker = createSpine(crab());
    ASSERT_TRUE(walker);
    inside::advance(100ms);
    std::string before = pose();
    inside::advance(100ms);
    EXPECT_NE(pose(), before);

    walker.pauseAnimation();
    walker.transition({.endX = 500, .transitTime = 200ms});
    inside::advance(200ms);
    EXPECT_EQ(walker.getInstance().x(), 500);
    EXPECT_FALSE(timeUntilDue());  // an idle page uses no CPU time
    walker.playAnimation("run");
    walker.removeIt();
    walker.removeIt();
    EXPECT_TRUE(!walker && inside::allObjects().empty() && !timeUntilDue());
  });
}

TEST(CreateSpine, TurnsAndFollowsAFinger) {
  inApp([] {
    for (bool inBook : {false, true}) {
      folderName = ".";
      int below = 0;
      const Object floor =
          rectangle(canvasWidth, canvasHeight).at(centreX, centreY).onTouch([&] { ++below; });
      SpineConfig config = crab();
      config.inBook = inBook;
      const Spine walker = createSpine(config);
      walker.pauseAnimation();
      walker.getInstance().onTouch([=](const Touch& touch) { return walker.touchHandler(touch); });
      const Box body = walker.getInstance().bounds();
      const double x = (body.left + body.right) / 2, y = (body.top + body.bottom) / 2;
      inside::drag({{x, y}, {x + 50, y - 20}});
      EXPECT_EQ(below > 0, inBook);

      walker.xyScale(2);
      walker.xScale(-1);
      walker.alpha(0.5);
      const SpineStatus status = *walker.getStatus();
      EXPECT_EQ(std::tie(status.x, status.y, status.xScale, status.yScale, status.alpha, status.anim),
                std::make_tuple(350, 380, -1, 2, 0.5, "walk"));

      walker.startRotation();
      inside::advance(3580ms);
      EXPECT_EQ(walker.getInstance().rotation(), 355);
      inside::advance(40ms);
      EXPECT_EQ(walker.getInstance().rotation(), 0);
      inside::advance(100ms);
      walker.stopRotation();
      EXPECT_FALSE(timeUntilDue());
      EXPECT_EQ(walker.getInstance().rotation(), 10);
      walker.startRotation();
      walker.removeIt();
      EXPECT_TRUE(!walker.getStatus() && !timeUntilDue());
      floor.remove();
    }
  });
}

// In the desktop build, the pictures of packs are encrypted.
TEST(CreateSpine, DecryptsItsPictures) {
  inApp([] {
    SpineConfig config = crab();
    EXPECT_TRUE(copyFile(resources / config.jsonPath, documents / config.jsonPath));
    for (auto& name : listFolder(resources / config.assetsPath)) {
      const std::string file = config.assetsPath + "/" + name;
      EXPECT_TRUE(copyFile(resources / file, documents / file) &&
                  creator::decryptfile::encryptFile(file, file + "e") && removeFile(documents / file));
    }
    Texts poses;
    for (Base base : {resources, documents}) {
      config.sourcePath = base;
      Spine shown = createSpine(config);
      poses.push_back(pose());
      shown.removeIt();
    }
    EXPECT_EQ(poses[0], poses[1]);
  });
}

TEST(CreateSpine, ResumesForADelayedMoveInABook) {
  inApp([] {
    folderName = "Reef";
    SpineConfig config = crab();
    config.inBook = true;
    EXPECT_ANY_THROW(createSpine(config));  // the character isn't in the book
    folderName = ".";
    Spine walker = createSpine(config);
    walker.pauseAnimation();
    walker.transition({.xScaleStart = 0, .transitTime = 100ms, .delay = 500ms, .flipX = true});
    EXPECT_EQ(walker.getInstance().xScale(), 1);
    std::string before = pose();
    inside::advance(480ms);
    EXPECT_EQ(pose(), before);
    inside::advance(60ms);
    EXPECT_NE(pose(), before);
  });
}

TEST(RecordedEffects, CharactersFollowTheirPathAndFreeze) {
  inApp([] {
    toast = &creatorToast;
    RecordedEffects effects(PlaybackPlace::preview);
    Spine walker = createSpine(crab());
    walker.pauseAnimation();
    effects.play(walker, {.isAnimated = "true",
                          .effectName = "run",
                          .startX = 100,
                          .endX = 600,
                          .transitTime = 1000,
                          .delay = 500});
    EXPECT_EQ(walker.getInstance().x(), 100);
    inside::advance(1s);
    EXPECT_NEAR(walker.getInstance().x(), 350, 1e-6);
    inside::advance(600ms);
    EXPECT_EQ(walker.getInstance().x(), 600);
    EXPECT_FALSE(timeUntilDue());
  });
}
