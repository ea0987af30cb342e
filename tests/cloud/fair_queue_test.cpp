// The fair queue for API calls and password checks.
#include "cloud/fair_queue.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>

#include "cloud/errors.h"

namespace {

// A fair queue whose requests keep their slots until they are released. Its clock advances only on demand.
class Queue {
 public:
  explicit Queue(int slots) : queue_(slots, [this] { return time_.load(); }) {}
  ~Queue() {
    for (auto& [name, request] : requests_) request.released.set_value();
    for (auto& [name, request] : requests_) request.thread.join();
  }

  // These functions add or release a request, and return the active requests in the order in which they got
  // their slots. In a request's name, the part before the slash is the group.
  std::string request(const std::string& who, bool isUncounted = false) {
    auto& request = requests_[who];
    request.thread = std::thread([&, who, isUncounted] {
      const auto slash = who.find('/');
      cloud::FairQueue::Slot slot(queue_, {.group = who.substr(0, slash), .name = who.substr(slash + 1)});
      if (isUncounted) slot.excludeFromUsage();
      {
        std::lock_guard lock(mutex_);
        active_.push_back(who);
      }
      request.released.get_future().wait();
    });
    return active();
  }
  std::string release(const std::string& who) {
    requests_[who].released.set_value();
    requests_[who].thread.join();
    requests_.erase(who);
    {
      std::lock_guard lock(mutex_);
      std::erase(active_, who);
    }
    return active();
  }
  void advance(double seconds) { time_ = time_ + seconds; }

 private:
  std::string active() {
    for (;; std::this_thread::yield()) {
      const auto waiting = std::size_t(queue_.waitingCount());
      std::lock_guard lock(mutex_);
      if (waiting + active_.size() < requests_.size()) continue;  // a request has not arrived yet
      std::string all;
      for (auto& who : active_) all += (all.empty() ? "" : " ") + who;
      return all;
    }
  }

  struct Request {
    std::thread thread{};
    std::promise<void> released{};
  };
  std::atomic<double> time_ = 1000;
  cloud::FairQueue queue_;
  std::mutex mutex_;
  std::vector<std::string> active_;
  std::map<std::string, Request> requests_;
};

}  // namespace

TEST(FairQueue, ServesTheGroupWithTheLeastUsageFirst) {
  Queue queue(1);
  queue.request("many/a");
  queue.request("many/b");
  queue.request("many/c");
  queue.request("anna/");
  queue.advance(5);
  EXPECT_EQ(queue.release("many/a"), "anna/");
  queue.request("many/a");
  queue.request("ben/");
  queue.advance(1);
  // The group "many" has to wait, because one of its members has already had the slot for five seconds.
  EXPECT_EQ(queue.release("anna/"), "ben/");
  EXPECT_EQ(queue.release("ben/"), "many/b");
  queue.advance(1);
  queue.request("anna/");
  EXPECT_EQ(queue.release("many/b"), "anna/");
  EXPECT_EQ(queue.release("anna/"), "many/c");
  EXPECT_EQ(queue.release("many/c"), "many/a");  // the last, since it had a slot for five seconds
}

TEST(FairQueue, LeavesTheLastSlotToOtherGroups) {
  Queue queue(2);
  queue.request("many/a");
  EXPECT_EQ(queue.request("many/b"), "many/a");
  EXPECT_EQ(queue.request("anna/"), "many/a anna/");
  EXPECT_EQ(queue.release("anna/"), "many/a");
  EXPECT_EQ(queue.release("many/a"), "many/b");
}

TEST(FairQueue, DoesNotCountExcludedUsage) {
  Queue queue(1);
  queue.request("school/a", true);
  queue.request("school/b");
  queue.request("guesser/");
  queue.advance(5);
  EXPECT_EQ(queue.release("school/a"), "school/b");
  queue.request("school/a");
  queue.advance(5);
  EXPECT_EQ(queue.release("school/b"), "guesser/");
}

TEST(FairQueue, SkipsDisconnectedRequesters) {
  cloud::FairQueue queue(1);
  const auto first =
      std::make_unique<cloud::FairQueue::Slot>(queue, cloud::FairQueue::Requester{.group = "anna"});
  EXPECT_THROW(cloud::FairQueue::Slot(queue, {.group = "ben", .isConnected = [] { return false; }}),
               cloud::HttpError);
  EXPECT_EQ(queue.waitingCount(), 0);
}
