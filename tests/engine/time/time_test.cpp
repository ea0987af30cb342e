#include <set>

#include "tests/support/app.h"

using namespace engine;
using Numbers = std::vector<double>;

TEST(Time, TimersAreExactAtAnyFrameRate) {
  for (Ms frame : {7ms, 33ms, 100ms}) {
    inApp([frame] {
      Numbers series, chain;
      std::function<void()> next = [&] {
        chain.push_back(now().count());
        if (chain.size() < 160) after(10ms, next);
      };
      after(10ms, next);
      every(20ms, 80, [&](int firing) {
        EXPECT_EQ(firing, int(series.size()) + 1);
        series.push_back(now().count());
      });
      while (now() < 1700ms) runFrame(frame);
      ASSERT_EQ(series.size(), 80u);
      ASSERT_EQ(chain.size(), 160u);
      for (int i = 0; i < 80; ++i) EXPECT_DOUBLE_EQ(series[i], 20 * (i + 1));
      for (int i = 0; i < 160; ++i) EXPECT_DOUBLE_EQ(chain[i], 10 * (i + 1));
    });
  }
}

TEST(Time, SimultaneousTimersFireInTheOrderOfTheirStart) {
  inApp([] {
    std::string order;
    after(30ms, [&] { order += 'c'; });
    after(10ms, [&] { order += 'a'; });
    every(15ms, 2, [&](int firing) { order += char('0' + firing); });
    after(30ms, [&] { order += 'd'; });
    everyFrame([&] { order += '|'; });
    runFrame(40ms);
    EXPECT_EQ(order, "a1c2d|");
  });
}

TEST(Time, TimersNeverFireAtOnce) {
  inApp([] {
    int fired = 0;
    // A child can type any duration for an effect, even a negative or an extremely short one.
    std::function<void()> again = [&] { after(++fired % 2 ? -5ms : Ms(1e-300), again); };
    after(0ms, again);
    EXPECT_EQ(fired, 0);
    for (int frame = 1; frame <= 3; ++frame) {
      runFrame(16ms);
      EXPECT_EQ(fired, frame);
    }
    every(0ms, 2, [&](int) { fired += 10; });
    runFrame(16ms);
    runFrame(16ms);
    runFrame(16ms);
    EXPECT_EQ(fired, 26);

    std::string rung;
    after(Ms(NAN), [&] { rung += "none "; });  // doesn't delay other timers
    after(1ms, [&] { rung += "one "; });
    runFrame(16ms);
    EXPECT_EQ(rung, "none one ");
  });
}

TEST(Time, AStallCausesNoBurst) {
  inApp([] {
    int fired = 0;
    every(50ms, [&] { ++fired; });
    runFrame(10s);
    EXPECT_EQ(fired, 2);
    EXPECT_EQ(now(), 100ms);
  });
}

TEST(Time, CancelledTimersNeverFire) {
  inApp([] {
    int fired = 0;
    Timer none, other = after(11ms, [&] { fired += 100; }), self;
    self = every(5ms, [&] {
      if (++fired < 2) return;
      self.cancel(), self.cancel(), other.cancel(), none.cancel();
    });
    inside::advance(100ms);
    EXPECT_EQ(fired, 2);
    EXPECT_FALSE(self.running() || other.running() || none.running());
  });
}

TEST(Time, AnExceptionOnlyEndsItsCallback) {
  inApp([] {
    int fired = 0;
    Texts messages;
    onFailure([&](const Failure& failure) { messages.push_back(failure.message); });
    every(10ms, 3, [&](int firing) {
      ++fired;
      if (firing == 2) throw std::runtime_error("the second");
    });
    after(20ms, [] { throw 7; });
    post([] { throw std::runtime_error("an event"); });
    inside::advance(100ms);
    EXPECT_EQ(fired, 3);
    EXPECT_EQ(messages, (Texts{"an event", "the second", "An unknown error"}));
    EXPECT_EQ(inside::takeErrors(), messages);
  });
}

TEST(Time, TestsControlTheClockAndRandomNumbers) {
  App app({.script = [] {}, .seed = 5, .clock = 951'782'400}), same({.script = [] {}, .seed = 5});
  app.advance(61s);
  EXPECT_EQ(app.run([] { return formatTime("%Y-%m-%d %H:%M:%S"); }), "2000-02-29 00:01:01");

  auto throwDice = [] {
    std::vector<int> all;
    for (int i = 0; i < 200; ++i) all.push_back(random(1, 6));
    return all;
  };
  auto dice = app.run(throwDice);
  EXPECT_EQ(std::set(dice.begin(), dice.end()), (std::set{1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(dice, same.run(throwDice));
}
