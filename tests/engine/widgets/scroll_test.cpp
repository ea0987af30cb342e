#include "engine/engine.h"

using namespace engine;

namespace {

struct ScrollTest : testing::Test {
  Scroll list;
  int pressed = 0;

  void make(ScrollStyle style = {.width = 200, .height = 300, .room = 30}) {
    list = scrollView(style);
    list.anchor(topLeft).at(100, 100);
    for (int i = 0; i < 20; ++i) {
      Object row = rectangle(180, 40).anchor(topLeft).at(0, 50 * i).into(list.content());
      list.onRelease(row, [this] { ++pressed; });
    }
  }
  void drag(double y, double by, bool lift = true) {
    touchEvent(1, Phase::began, 150, y);
    for (int i = 1; i <= 10; ++i) {
      advance(16ms);
      touchEvent(1, Phase::moved, 150, y + by * i / 10);
    }
    if (lift) touchEvent(1, Phase::ended, 150, y + by);
  }
  void advance(Ms time) {
    for (; time.count() > 0; time -= 16ms) runFrame(16ms);
  }
  void TearDown() override { list.remove(); }
};

TEST_F(ScrollTest, AFingerPressesOrScrolls) {
  make();
  drag(200, -5);
  EXPECT_EQ(pressed, 1);
  drag(200, -100, false);
  EXPECT_EQ(list.down(), 80);  // the list starts to scroll after the first 20 units
  advance(200ms);
  touchEvent(1, Phase::ended, 150, 100);
  advance(1000ms);
  EXPECT_EQ(list.down(), 80);  // no glide, because the finger rested before it was lifted
  EXPECT_EQ(pressed, 1);
  allowMultiTouch(true);
  for (auto phase : {Phase::began, Phase::ended})
    for (int finger : {1, 2}) touchEvent(finger, phase, 140 + 20 * finger, 200);
  allowMultiTouch(false);
  EXPECT_EQ(pressed, 2);  // two fingers on one row press it once

  touchEvent(1, Phase::began, 150, 200);
  Object question = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).swallowTouches();
  touchEvent(1, Phase::ended, 150, 200);
  EXPECT_EQ(pressed, 2);  // the row was covered before the finger was lifted
  question.remove();
}

TEST_F(ScrollTest, AWheelScrollsTheTopmostView) {
  make();
  wheelEvent(150, 200, 0, 60);
  EXPECT_EQ(list.down(), 60);
  wheelEvent(150, 200, 0, -100);
  EXPECT_EQ(list.down(), 0);
  Object shade = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).swallowTouches();
  wheelEvent(150, 200, 0, 60);
  EXPECT_EQ(list.down(), 0);
  shade.remove();
  EXPECT_EQ(pressed, 0);
}

TEST_F(ScrollTest, GlidesAfterADrag) {
  make();
  drag(350, -100);
  double lifted = list.down();
  advance(100ms);
  EXPECT_GT(list.down(), lifted + 20);
  double stopped = list.down();
  drag(200, 0);  // a press while it glides only stops it
  advance(1000ms);
  EXPECT_NEAR(list.down(), stopped, 15);
  EXPECT_EQ(pressed, 0);
  for (int i = 0; i < 5; ++i) drag(390, -280), advance(2000ms);
  EXPECT_DOUBLE_EQ(list.down(), 19 * 50 + 40 + 30 - 300);
  EXPECT_DOUBLE_EQ(list.contentHeight(), 19 * 50 + 40 + 30);
  EXPECT_EQ(list.across(), 0);
}

TEST_F(ScrollTest, TakesTouchesAsSoonAsItLooksAtRest) {
  make();
  drag(350, -100);
  for (double before = -1; list.down() - before >= 0.9;) before = list.down(), advance(16ms);
  drag(200, 0);
  EXPECT_EQ(pressed, 1);
}

TEST_F(ScrollTest, MayBeScrolledBeyondItsEndByACall) {
  make();
  int calls = 0;
  bool hasArrived = false;
  list.onScroll([&] { ++calls; });
  list.scrollTo(0, 800, 500ms, [&] { hasArrived = true; });
  advance(250ms);
  EXPECT_FALSE(hasArrived);
  EXPECT_GT(calls, 10);
  advance(2000ms);
  EXPECT_TRUE(hasArrived);
  EXPECT_EQ(list.down(), 800);
  drag(390, 0);  // a press below the last row makes the list return to its end
  advance(1000ms);
  EXPECT_EQ(list.down(), 720);
}

TEST_F(ScrollTest, BlocksTouchesInsideButNotOutside) {
  int behind = 0;
  Object below = rectangle(canvasWidth, canvasHeight).at(centreX, centreY);
  below.onTap([&] { ++behind; });
  make();
  auto tap = [](double x, double y) {
    touchEvent(1, Phase::began, x, y);
    touchEvent(1, Phase::ended, x, y);
  };
  tap(290, 200);  // beside the rows
  EXPECT_EQ(behind, 0);
  tap(150, 420);  // a row is here, but clipped
  EXPECT_EQ(behind, 1);
  EXPECT_EQ(pressed, 0);
  below.remove();
}

TEST_F(ScrollTest, TakesOverATouchFromAnotherObject) {
  make();
  Object item = rectangle(50, 50).at(600, 350);
  int phases = 0;
  item.onTouch([&](const Touch& touch) {
    ++phases;
    if (touch.began())
      touch.capture();
    else
      list.takeOver(touch);
  });
  touchEvent(1, Phase::began, 600, 350);
  for (int i = 1; i <= 5; ++i) touchEvent(1, Phase::moved, 600, 350 - 20 * i);
  EXPECT_EQ(phases, 2);
  EXPECT_EQ(list.down(), 80);
  list.remove();  // with the finger still down
  touchEvent(1, Phase::ended, 600, 350);
  EXPECT_EQ(phases, 2);
  item.remove();
}

// A handler often captures its own widget. Both would leak if the removed widget kept the handler.
TEST(Widgets, ReleaseTheirHandlersWhenRemoved) {
  auto known = std::make_shared<int>();
  std::weak_ptr watched = known;
  {
    Field name = field();
    Scroll list = scrollView({.width = 100, .height = 100});
    CheckBox box = checkBox(true);
    name.onInput([=](Input) { (void)known, (void)name; });
    list.onScroll([=] { (void)known, list.remove(); });
    box.onChange([=](bool) { (void)known, (void)box; });
    known = nullptr;
    name.remove();
    box.remove();
    EXPECT_FALSE(watched.expired());
    list.scrollTo(0, 10);  // the handler removes the list
  }
  EXPECT_TRUE(watched.expired());
}

TEST(CheckBoxes, ReportTheirNewState) {
  CheckBox box = checkBox(false);
  std::vector<bool> states;
  box.onChange([&](bool on) { states.push_back(on); }).at(500, 300);
  box.on(true);
  for (int i = 0; i < 2; ++i) {
    touchEvent(1, Phase::began, 510, 310);
    touchEvent(1, Phase::ended, 510, 310);
  }
  EXPECT_EQ(states, (std::vector{false, true}));
  box.remove();
}

}  // namespace
