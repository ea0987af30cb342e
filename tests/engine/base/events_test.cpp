#include "engine/base/events.h"

#include <atomic>
#include <stdexcept>
#include <thread>

#include "tests/engine/engine_test.h"

using namespace engine;

TEST(Events, RunLaterAndInOrder) {
  std::string seen;
  post([&] {
    seen += "a";
    post([&] { seen += "c"; });
  });
  post([&] { seen += "b"; });
  EXPECT_EQ(seen, "");
  EXPECT_EQ(pendingWork(), 2);
  EXPECT_TRUE(runPosted());
  EXPECT_EQ(seen, "ab");
  EXPECT_TRUE(runPosted());
  EXPECT_EQ(seen, "abc");
  EXPECT_FALSE(runPosted());
}

TEST(Events, BackgroundWorkReportsOnTheMainThread) {
  auto here = std::this_thread::get_id();
  std::thread::id worker;
  std::string result;
  inBackground(
      [&] {
        worker = std::this_thread::get_id();
        return "done"s;
      },
      [&](std::string text) {
        EXPECT_EQ(std::this_thread::get_id(), here);
        result = text;
      });
  EXPECT_GT(pendingWork(), 0);
  finishWork();
  EXPECT_EQ(pendingWork(), 0);
  EXPECT_EQ(result, "done");
  EXPECT_NE(worker, here);
}

// Usually at most four jobs run at once. Here the first six jobs wait for the seventh.
TEST(Events, BackgroundWorkMayWaitForOtherWork) {
  std::atomic<bool> last = false;
  int ended = 0;
  for (int i = 0; i < 6; ++i) inBackground([&] { last.wait(false); }, [&] { ++ended; });
  inBackground(
      [&] {
        last = true;
        last.notify_all();
      },
      [&] { ++ended; });
  finishWork();
  EXPECT_EQ(ended, 7);
}

TEST(Events, AnExceptionOnlyEndsItsCallback) {
  std::vector<std::string> errors;
  setLoopHooks({.failed = [&](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const std::exception& thrown) {
      errors.push_back(thrown.what());
    }
  }});
  int ran = 0;
  post([] { throw std::runtime_error("posted"); });
  post([&] { ++ran; });
  runPosted();
  inBackground([]() -> int { throw std::runtime_error("beside"); }, [&](int) { ran += 100; });
  finishWork();
  setLoopHooks({});
  EXPECT_EQ(errors, (std::vector<std::string>{"posted", "beside"}));
  EXPECT_EQ(ran, 1);
}

TEST(Events, NestedBlockingCallsAreReportedOnce) {
  std::string seen;
  setLoopHooks({.beforeBlocking = [&] { seen += "<"; }, .afterBlocking = [&] { seen += ">"; }});
  {
    Blocking outer;
    Blocking inner;
    std::thread([] { Blocking elsewhere; }).join();
    EXPECT_EQ(seen, "<");
  }
  setLoopHooks({});
  EXPECT_EQ(seen, "<>");
}
