#include "engine/touch/accidental_taps.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

std::string heard;

void finger(int id, Phase phase, double x, double y = 50) { touchEvent(id, phase, x, y); }

// Creates an object that records its events in `heard`, such as "ab" when a touch on the object "a" begins,
// or "at2" for a double tap. `takes`: objects below it don't get the events.
Object listener(const std::string& name, double x = 50, bool takes = true) {
  return rectangle(40, 40)
      .at(x, 50)
      .name(name)
      .onTouch([=](const Touch& touch) {
        heard += name + "bmec"[int(touch.phase)] + " ";
        return takes;
      })
      .onTap([=](const Tap& tap) {
        heard += name + "t" + std::to_string(tap.count) + " ";
        return takes;
      });
}

std::string hear(const std::function<void()>& act) {
  heard.clear();
  act();
  return heard;
}
std::string tap(double x = 50, double y = 50) {
  return hear([=] { inside::touch(x, y); });
}

}  // namespace

TEST(Touch, GoesToTheTopmostListener) {
  inApp([] {
    listener("a");
    listener("b");
    listener("c", 50, false);
    rectangle(900, 600).at(centreX, centreY);  // has no listener
    EXPECT_EQ(tap(), "cb bb ce be ct1 bt1 ");
  });
}

TEST(Touch, HitsObjectsWhereTheyAreVisible) {
  struct {
    const char* what;
    std::function<void(Object&)> change;
    double x, y;
    bool hit;
  } cases[] = {
      {"itself", [](Object&) {}, 69, 50, true},
      {"beside it", [](Object&) {}, 71, 50, false},
      {"hidden", [](Object& box) { box.hide(); }, 50, 50, false},
      {"clear", [](Object& box) { box.alpha(0); }, 50, 50, false},
      {"clear but touchable", [](Object& box) { box.alpha(0).touchableWhenClear(); }, 50, 50, true},
      {"in a clear group that is touchable",
       [](Object& box) { box.into(group().alpha(0).touchableWhenClear()); }, 50, 50, true},
      {"without a size", [](Object& box) { box.scale(0); }, 50, 50, false},
      {"mirrored", [](Object& box) { box.anchor(topLeft).xScale(-1); }, 20, 60, true},
      {"mirrored away", [](Object& box) { box.anchor(topLeft).xScale(-1); }, 60, 60, false},
      {"turned", [](Object& box) { box.size(200, 2).rotation(90); }, 50, 140, true},
      {"turned away", [](Object& box) { box.size(200, 2).rotation(90); }, 140, 50, false},
      {"in a scaled group", [](Object& box) { box.into(group().scale(3)); }, 170, 150, true},
      {"in a hidden group", [](Object& box) { box.into(group().hide()); }, 50, 50, false},
      {"inside a cut", [](Object& box) { box.into(group().clip(100, 100)); }, 45, 45, true},
      {"outside a cut", [](Object& box) { box.into(group().clip(100, 100)); }, 55, 45, false},
  };
  for (auto& [what, change, x, y, hit] : cases)
    inApp([&] {
      auto box = listener("a");
      change(box);
      EXPECT_EQ(tap(x, y), hit ? "ab ae at1 " : "") << what;
    });
}

TEST(Touch, AGroupIsHitWhereItsChildrenAre) {
  inApp([] {
    int touches = 0;
    Group page = group();
    rectangle(10, 10).at(20, 20).into(page);
    rectangle(10, 10).at(80, 20).into(page);
    page.onTap([&] { ++touches; });
    tap(20, 20), tap(50, 20), tap(80, 20);
    EXPECT_EQ(touches, 2);
  });
}

TEST(Touch, EveryPhaseIsHitTestedUnlessTheTouchIsCaptured) {
  inApp([] {
    listener("a", 50), listener("b", 150);
    auto drag = [] { inside::drag({{50, 50}, {150, 50}}, 1ms); };
    EXPECT_EQ(hear(drag), "ab bm be ");
    auto holder = rectangle(40, 40).at(50, 50);
    holder.onTouch([&](const Touch& touch) {
      if (touch.began()) touch.capture(), holder.hide();
      heard += "h"s + "bmec"[int(touch.phase)] + (touch.movedBy(99) ? "! " : " ");
    });
    EXPECT_EQ(hear(drag), "hb hm! he! ");
    holder.show().onTouch([&](const Touch& touch) { touch.capture(), heard += "x ", holder.remove(); });
    EXPECT_EQ(hear(drag), "x ");  // the rest of this touch is ignored
    EXPECT_EQ(hear(drag), "ab bm be ");
  });
}

TEST(Touch, AnObjectCanCaptureAllTouches) {
  inApp([] {
    allowMultiTouch(true);
    auto a = listener("a", 50), b = listener("b", 150);
    auto twoFingers = [] {
      finger(1, Phase::began, 50), finger(2, Phase::began, 150);
      finger(1, Phase::moved, 51), finger(2, Phase::ended, 150), finger(1, Phase::ended, 51);
    };
    EXPECT_EQ(hear(twoFingers), "ab bb am be bt1 ae at1 ");
    captureAllTouches(a);
    EXPECT_EQ(hear(twoFingers), "ab ab am ae at2 ae at3 ");
    releaseAllTouches();
    captureAllTouches(b);
    EXPECT_EQ(hear([&] {
                finger(1, Phase::began, 50), finger(2, Phase::began, 50);
                b.remove();
                finger(1, Phase::moved, 51), finger(2, Phase::moved, 51);
                finger(3, Phase::began, 50);  // a new touch isn't ignored
              }),
              "bb bb ab ");
    cancelTouches();
    allowMultiTouch(false);
    EXPECT_EQ(hear(twoFingers), "ab am ae at4 ");
  });
}

TEST(Touch, TapsAreDeliveredSeparately) {
  inApp([] {
    listener("a");
    Object newer, b = rectangle(40, 40).at(50, 50).onTouch([] {});  // takes touches, not taps
    EXPECT_EQ(tap(), "at1 ");
    EXPECT_EQ(tap(), "at2 ");
    inside::advance(501ms);
    EXPECT_EQ(tap(), "at1 ");
    b.remove();
    inside::advance(1s);
    struct {
      const char* what;
      double to;
      std::function<void()> meanwhile;
      const char* heard;
    } cases[] = {
        {"a finger that trembles", 59, [] {}, "ab ae at1 "},
        {"a finger that moves away and back", 61, [] { finger(1, Phase::moved, 50); }, "ab am ae "},
        {"something new in between", 50, [&] { newer = listener("n"); }, "ab ne at1 "},
        {"what was touched has gone", 50, [&] { newer.remove(); }, "nb ae "},
    };
    for (auto& [what, to, meanwhile, expected] : cases) {
      inside::advance(1s);
      EXPECT_EQ(hear([&] {
                  finger(1, Phase::began, 50);
                  if (to > 60) finger(1, Phase::moved, to), heard = "ab ";
                  meanwhile();
                  finger(1, Phase::ended, to > 60 ? 50 : to);
                }),
                expected)
          << what;
    }
  });
}

TEST(Touch, NothingGetsThroughAModalLayer) {
  inApp([] {
    listener("a");
    auto layer = rectangle(500, 500).at(50, 50).swallowTouches();
    auto button = listener("b", 150);
    EXPECT_EQ(tap(50), "");
    EXPECT_EQ(tap(150), "bb be bt1 ");
    layer.remove();
    EXPECT_EQ(tap(50), "ab ae at1 ");
  });
}

TEST(Touch, AButtonReactsToFingersThatPressedIt) {
  struct {
    const char* way;
    double from, to;
    const char* heard;
  } cases[] = {{"stays", 50, 55, "press careful "},
               {"slides off", 50, 300, "press "},
               {"comes from elsewhere", 300, 50, ""},
               {"stays on one that doesn't mind", 150, 155, "any "},
               {"slides off one that doesn't mind", 150, 300, "any "}};
  for (auto& [way, from, to, expected] : cases)
    inApp([=] {
      auto hear = [](const char* word) { return [=] { heard += word; }; };
      heard.clear();
      rectangle(900, 600).at(centreX, centreY).swallowTouches();
      rectangle(40, 40).at(50, 50).onPress(hear("press ")).onRelease(hear("careful "));
      rectangle(40, 40).at(150, 50).onRelease(hear("any "), anywhere);
      finger(1, Phase::began, from);
      finger(1, Phase::moved, to);
      finger(1, Phase::ended, to);
      EXPECT_EQ(heard, expected) << way;
    });
}

TEST(Touch, AButtonThatWasHiddenIgnoresTheRelease) {
  inApp([] {
    int acted = 0;
    Group bar = group();
    auto button = rectangle(40, 40).at(50, 50).into(bar).onRelease([&] { ++acted; }, anywhere);
    finger(1, Phase::began, 50);
    bar.hide();  // as a timer may do
    finger(1, Phase::ended, 50);
    EXPECT_EQ(acted, 0);
    bar.show();
    button.onPress([=] { button.hide(); });
    inside::touch(50, 50);
    EXPECT_EQ(acted, 1) << "it hid itself";
  });
}

TEST(Touch, AButtonThatWasCoveredIgnoresTheRelease) {
  inApp([] {
    int acted = 0;
    rectangle(40, 40).at(50, 50).onRelease([&] { ++acted; });
    finger(1, Phase::began, 50);
    Object cover = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).swallowTouches();
    finger(1, Phase::ended, 50);
    EXPECT_EQ(acted, 0);
    cover.remove();
    inside::touch(50, 50);
    EXPECT_EQ(acted, 1);
  });
}

TEST(Touch, TwoFingersAtOncePressAButtonOnce) {
  inApp([] {
    allowMultiTouch(true);
    heard.clear();
    rectangle(40, 40).at(50, 50).onPress([] { heard += "press "; }).onRelease([] { heard += "release "; });
    // 20 ms apart: two fingers of a small hand, which press the button together. 500 ms apart: a thumb that
    // rests on the button, and another finger that presses it.
    for (Ms between : {20ms, 500ms}) {
      finger(1, Phase::began, 45);
      inside::advance(between);
      finger(2, Phase::began, 55);
      finger(1, Phase::ended, 45);
      finger(2, Phase::ended, 55);
      EXPECT_EQ(heard, between == 20ms ? "press release " : "press press release release ");
      heard.clear();
    }
  });
}

TEST(Touch, AccidentalTapsOnNewObjectsAreIgnored) {
  inApp([] {
    std::string acted;
    auto button = [&](const std::string& name, double x) {
      return rectangle(40, 40).at(x, 50).name(name).onRelease([&acted, name] { acted += name; });
    };
    auto tapAfter = [&](Ms time, double x = 50) {
      acted.clear();
      inside::advance(time);
      inside::touch(x, 50);
      return acted;
    };
    ignoreAccidentalTaps(button("home", 50));
    EXPECT_EQ(tapAfter(0ms), "home") << "the first touch";
    EXPECT_EQ(tapAfter(0ms, 65), "home") << "it was there";

    Object yes = ignoreAccidentalTaps(button("yes", 50)), no = ignoreAccidentalTaps(button("no", 150));
    EXPECT_EQ(tapAfter(0ms, 150), "no") << "no finger was tapping there";
    for (int i = 0; i < 4; ++i) EXPECT_EQ(tapAfter(500ms), "") << "the tapping continues";
    EXPECT_EQ(tapAfter(1s), "yes");
    EXPECT_EQ(tapAfter(0ms), "yes");

    yes.remove();
    EXPECT_EQ(tapAfter(500ms), "") << "home was covered";
    button("next", 50);
    EXPECT_EQ(tapAfter(0ms), "next") << "other objects accept every tap";

    // A finger that rests on the screen doesn't block the other hand. When it is lifted, it counts as
    // tapping.
    allowMultiTouch(true);
    finger(2, Phase::began, 300);
    inside::advance(3s);
    ignoreAccidentalTaps(button("late", 300));
    EXPECT_EQ(tapAfter(0ms, 300), "late");
    finger(2, Phase::ended, 300);
    EXPECT_EQ(tapAfter(500ms, 300), "");
    EXPECT_EQ(tapAfter(1s, 300), "late");
  });
}

TEST(Touch, PersistentTapsCountAfterTwoSeconds) {
  inApp([] {
    int left = 0;
    auto tapOn = [&](int times) {
      for (; times > 0; --times) {
        inside::advance(600ms);
        inside::touch(50, 50);
        inside::touch(130, 50);  // small hands miss now and then
      }
      return left;
    };
    inside::touch(50, 50);  // stands for a tap on the previous screen's back button
    ignoreAccidentalTapsAtFirst(rectangle(40, 40).at(50, 50)).onRelease([&] { ++left; });
    EXPECT_EQ(tapOn(3), 0);
    EXPECT_EQ(tapOn(1), 1);

    auto poster = rectangle(canvasWidth, canvasHeight).at(centreX, centreY);
    poster.onRelease([=] { poster.remove(); });
    EXPECT_EQ(tapOn(4), 1) << "the first tap was for what lay above it";
    EXPECT_EQ(tapOn(1), 2);
  });
}

TEST(Touch, ATapOnAnotherPartOfALargeObjectCounts) {
  inApp([] {
    int begun = 0;
    inside::touch(850, 150);  // stands for a tap on a button that opens a poster
    ignoreAccidentalTaps(rectangle(780, 600).at(centreX, centreY)).onPress([&] { ++begun; });
    inside::advance(300ms);
    inside::touch(800, 190);  // a second tap, still meant for that button
    EXPECT_EQ(begun, 0);
    inside::advance(300ms);
    inside::touch(512, 587);
    EXPECT_EQ(begun, 1);
  });
}

TEST(Touch, AButtonMayBeRemovedByItsHandler) {
  inApp([] {
    std::string done;
    auto button = rectangle(40, 40).at(50, 50);
    button.onPress([&] { done += "pressed "; })
        .onRelease([&done, button, long_ = std::string(100, 'x')]() mutable {
          button.remove();
          done += "released " + long_.substr(99);  // the handler's captures still exist
        });
    inside::touch(50, 50);
    EXPECT_EQ(done, "pressed released x");
  });
}

TEST(Touch, AnErrorReportNamesTheTouchedObject) {
  inApp([] {
    Failure reported;
    onFailure([&](const Failure& failure) { reported = failure; });
    listener("a");
    rectangle(40, 40).at(50, 50).name("star").onTouch([] { throw std::runtime_error("no sky"); });
    EXPECT_EQ(tap(), "at1 ");
    EXPECT_EQ(reported.message, "no sky");
    EXPECT_NE(reported.trace.find("star"), std::string::npos) << reported.trace;
    EXPECT_EQ(inside::takeErrors().size(), 2u);
  });
}

TEST(Keys, TheNewestListenerIsCalledFirst) {
  inApp([] {
    auto listen = [](const char* name, bool takes) {
      return onKey([=](const Key& key) {
        if (key.down) heard += name + key.name + " ";
        return takes;
      });
    };
    auto press = [](const char* name) { return hear([=] { inside::press({.name = name}); }); };
    listen("a:", true);
    auto newer = listen("b:", false);
    EXPECT_EQ(press("left"), "b:left a:left ");
    EXPECT_EQ(press("escape"), "b:back a:back ");
    setPlatform({.name = "Win"});
    EXPECT_EQ(press("escape"), "b:escape a:escape ");
    auto newest = listen("c:", true);
    EXPECT_EQ(press("x"), "c:x ");
    newest.remove(), newest.remove(), newer.remove();
    EXPECT_EQ(press("x"), "a:x ");
  });
}
