#include <cmath>

#include "tests/support/app.h"

using namespace engine;
using inside::advance;

TEST(Move, EndsExactlyAndStartsTheNextWithoutAGap) {
  inApp([] {
    auto ball = circle(5).at(0.1, 0);
    double target = 1.0 / 3;
    std::vector<double> seen;
    move(ball, {.x = target}, 250ms, {.then = [&] {
           seen = {ball.x(), ball.y(), now().count()};
           move(ball, {.y = 100}, 100ms);
         }});
    advance(125ms);
    EXPECT_NEAR(ball.x(), (0.1 + target) / 2, 1e-12);
    advance(175ms);
    EXPECT_EQ(seen, (std::vector<double>{target, 0, 250}));
    EXPECT_NEAR(ball.y(), 50, 1e-9);
    move(ball, {.alpha = 0});  // half a second by default
    advance(250ms);
    EXPECT_NEAR(ball.alpha(), 0.5, 1e-9);
    EXPECT_EQ(ball.y(), 100);
  });
}

TEST(Move, EasesAsNamed) {
  struct {
    Easing easing;
    double half;  // the part of the way that is done after half the time
  } cases[] = {{linear, 0.5},
               {quadIn, 0.25},
               {quadOut, 0.75},
               {quadInOut, 0.5},
               {cubicIn, 0.125},
               {cubicOut, 0.875},
               {cubicInOut, 0.5},
               {sineIn, 1 - std::sqrt(0.5)},
               {sineOut, std::sqrt(0.5)},
               {sineInOut, 0.5},
               {expoIn, 1 / 32.0},
               {expoOut, 31 / 32.0},
               {expoInOut, 0.5},
               {backIn, -0.0876975},
               {backOut, 1.0876975},
               {backInOut, 0.5},
               {thereAndBack, 1}};
  inApp([&] {
    for (auto& [easing, half] : cases) {
      auto ball = circle(5).x(10);
      move(ball, {.x = 110}, 200ms, {.easing = easing});
      advance(100ms);
      EXPECT_NEAR(ball.x(), 10 + 100 * half, 1e-4) << int(easing);
      advance(100ms);
      EXPECT_EQ(ball.x(), easing == thereAndBack ? 10 : 110) << int(easing);
    }
  });
}

TEST(Move, TheNewestOwnsAValueOnceItsDelayIsOver) {
  inApp([] {
    auto ball = circle(5);
    int completed = 0;
    MoveOptions count{.then = [&] { ++completed; }};
    move(ball, {.x = 100, .y = 100}, 100ms, count);
    move(ball, {.x = 0}, 100ms, {.delay = 50ms, .then = count.then});
    EXPECT_EQ(targetValues(ball).x, 100);
    advance(50ms);
    EXPECT_NEAR(ball.x(), 50, 1e-9);
    advance(50ms);
    EXPECT_NEAR(ball.x(), 25, 1e-9);  // halfway from 50, where the ball was after the delay, to 0
    EXPECT_EQ(ball.y(), 100);
    EXPECT_EQ(targetValues(ball).x, 0);
    EXPECT_EQ(completed, 1);
    advance(50ms);
    EXPECT_EQ(ball.x(), 0);
    EXPECT_EQ(completed, 2);
  });
}

TEST(Move, AnOlderOneDoesNotTakeAValueBack) {
  inApp([] {
    auto ball = circle(5);
    move(ball, {.x = 100, .y = 100}, 100ms, {.delay = 50ms});
    move(ball, {.x = 200}, 200ms);
    advance(150ms);
    EXPECT_NEAR(ball.x(), 150, 1e-9);
    EXPECT_EQ(ball.y(), 100);
  });
}

TEST(Move, SettingAValueEndsItsTransition) {
  inApp([] {
    auto ball = circle(5);
    int completed = 0;
    move(ball, {.x = 100, .y = 100}, 100ms, {.then = [&] { ++completed; }});
    advance(50ms);
    ball.x(7);
    advance(50ms);
    EXPECT_EQ(ball.x(), 7);
    EXPECT_EQ(ball.y(), 100);
    EXPECT_EQ(completed, 1);
  });
}

TEST(Move, EndsSilentlyWhenCancelledOrRemoved) {
  inApp([] {
    int completed = 0;
    auto start = [&](Object& ball) { return move(ball, {.x = 100}, 100ms, {.then = [&] { ++completed; }}); };
    auto cancelled = circle(5), removed = circle(5), stopped = circle(5);
    Move first = start(cancelled), second = start(removed), third = start(stopped);
    advance(50ms);
    first.cancel(), first.cancel();
    removed.remove();
    stopMoves(stopped);
    Move().cancel();
    auto last = circle(5);
    move(circle(5), {.x = 100}, 100ms, {.then = [=] { last.remove(); }});
    start(last);
    advance(200ms);
    EXPECT_FALSE(first.running() || second.running() || third.running());
    EXPECT_NEAR(cancelled.x(), 50, 1e-9);
    EXPECT_NEAR(removed.x(), 50, 1e-9);
    EXPECT_EQ(completed, 0);
    EXPECT_EQ(timeUntilDue(), std::nullopt);  // nothing is due any more
  });
}

TEST(Move, WithoutTimeItEndsInTheNextFrame) {
  inApp([] {
    int turns = 0;
    auto ball = circle(5);
    std::function<void()> turn = [&] {
      move(ball, {.rotation = ++turns * 90.0}, turns % 2 ? Ms(-3) : Ms(1e-300), {.then = turn});
    };
    turn();
    EXPECT_EQ(ball.rotation(), 0);
    for (int frame = 1; frame <= 3; ++frame) {
      runFrame(16ms);
      EXPECT_EQ(ball.rotation(), frame * 90);
      EXPECT_EQ(turns, frame + 1);
    }
    // The chain now continues with a move of 32 ms. It doesn't start in the next frame, which still belongs
    // to a move without a duration. It starts at the beginning of the frame after that. At the end of that
    // frame, 16 ms later, it is halfway.
    turn = [&] { move(ball, {.x = 100}, 32ms); };
    runFrame(16ms);
    runFrame(16ms);
    EXPECT_EQ(ball.x(), 50);
  });
}
