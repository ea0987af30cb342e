#include "app/effects/recorded.h"
#include "app/toast.h"
#include "tests/support/app.h"

using namespace app;
namespace {

objectAnimation recorded(const std::string& name) {
  return {.isAnimated = "true",
          .effectName = name,
          .startX = 100,
          .startY = 300,
          .endX = 200,
          .endY = 300,
          .endAlpha = 0.5,
          .endScaleX = 2,
          .endScaleY = 2,
          .transitTime = 1000,
          .delay = 500};
}

}  // namespace

// The effects start after half a second and take one second. Each case lists three values of a property: when
// the effect starts, one second later, and two seconds later.
TEST(RecordedEffects, FollowTheRulesOfEachPlace) {
  inApp([] {
    using Values = std::array<double, 3>;
    constexpr PlaybackPlace reader = PlaybackPlace::reader, workspace = PlaybackPlace::comicWorkspace,
                            small = PlaybackPlace::smallPanelWorkspace, preview = PlaybackPlace::preview;
    struct {
      PlaybackPlace place;
      const char* effect;
      double (Object::*value)() const;
      Values expected;
    } cases[] = {{reader, "Move", &Object::x, {100, 200, 200}},
                 {reader, "Move", &Object::xScale, {1, 2, 2}},
                 {workspace, "Move", &Object::xScale, {1, 1, 1}},
                 {reader, "SpinNMove", &Object::rotation, {10, 360, 360}},
                 {preview, "SpinNMove", &Object::rotation, {10, 10, 10}},
                 {reader, "Float", &Object::x, {100, 200, 100}},
                 {preview, "Float", &Object::x, {100, 150, 50}},
                 {reader, "Fly", &Object::y, {300, 350, 300}},
                 {workspace, "Fly", &Object::y, {300, 300, 300}},
                 {workspace, "Rocking", &Object::rotation, {10, -30, 30}},
                 {preview, "GrowShrink", &Object::xScale, {2, 2.5, 2}},
                 {workspace, "Pinwheel", &Object::rotation, {-350, 10, 10}},
                 {workspace, "FadeIn", &Object::alpha, {0.0001, 0.8, 0.8}},
                 {workspace, "FadeOut", &Object::alpha, {0.8, 0.1, 0.1}},
                 {workspace, "ZoomOut", &Object::xScale, {4, 1, 1}},
                 {workspace, "Hint", &Object::alpha, {1, 0, 0}},
                 {small, "Hint", &Object::alpha, {0.8, 0.8, 0.8}},
                 {workspace, "FlyIn", &Object::x, {-300, 100, 100}},
                 {workspace, "anything", &Object::x, {100, 100, 100}}};
    for (auto& [place, effect, value, expected] : cases) {
      RecordedEffects effects(place);
      Object view = rectangle(10, 10).at(7, 7);
      effects.play(view, recorded(effect), {.rotation = 10, .alpha = 0.8});
      Values seen;
      inside::advance(500ms);
      for (double& moment : seen) moment = (view.*value)(), inside::advance(1s);
      for (int i = 0; i < 3; ++i) EXPECT_NEAR(seen[i], expected[i], 1e-9) << effect << " at moment " << i;
      view.remove();
    }
  });
}

TEST(RecordedEffects, NeedAPathAndLoopUntilTheyAreStopped) {
  inApp([] {
    toast = &creatorToast;
    RecordedEffects effects(PlaybackPlace::comicWorkspace);
    Object fish = rectangle(10, 10), star = rectangle(10, 10), bat = rectangle(10, 10);
    objectAnimation nowhere = recorded("Move"), mirrored = recorded("GrowShrink"), blink = recorded("Blink");
    nowhere.endX = nowhere.startX;
    EXPECT_FALSE(effects.play(fish, nowhere, {}));
    EXPECT_EQ(fish.x(), 100);

    int ended = 0;
    mirrored.endScaleX = -1, mirrored.delay = 0, mirrored.transitTime = 100;
    EXPECT_TRUE(effects.play(bat, mirrored, {}, [&] { ++ended; }));
    blink.transitTime = 0, blink.delay = {};
    effects.play(star, blink, {});
    effects.play(star, blink, {});  // is running already
    inside::advance(100ms);
    EXPECT_EQ(bat.xScale(), -1.5);
    inside::advance(1s);
    EXPECT_TRUE(bat.xScale() == -1 && ended == 1);
    effects.stop();
    const bool shown = star.visible();
    inside::advance(17ms);
    EXPECT_EQ(star.visible(), shown);
  });
}
