// Who comes first where only a few can be in at a time.
#include "cloud/turns.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>

#include "cloud/answers.h"

namespace {

// Visitors who stay until they are sent away, while the clock stands still.
class Door {
 public:
  explicit Door(int places) : turns_(places, [this] { return time_.load(); }) {}
  ~Door() {
    for (auto& [name, visitor] : visitors_) visitor.mayLeave.set_value();
    for (auto& [name, visitor] : visitors_) visitor.thread.join();
  }

  // Each gives who is in by then, in the order in which they came in. In front of the slash stands the house.
  std::string come(const std::string& who, bool isFree = false) {
    auto& visitor = visitors_[who];
    visitor.thread = std::thread([&, who, isFree] {
      const auto slash = who.find('/');
      cloud::Turns::Turn turn(turns_, {.house = who.substr(0, slash), .name = who.substr(slash + 1)});
      if (isFree) turn.costsNothing();
      {
        std::lock_guard held(lock_);
        in_.push_back(who);
      }
      visitor.mayLeave.get_future().wait();
    });
    return whoIsIn();
  }
  std::string leave(const std::string& who) {
    visitors_[who].mayLeave.set_value();
    visitors_[who].thread.join();
    visitors_.erase(who);
    {
      std::lock_guard held(lock_);
      std::erase(in_, who);
    }
    return whoIsIn();
  }
  void pass(double seconds) { time_ = time_ + seconds; }

 private:
  std::string whoIsIn() {
    for (;; std::this_thread::yield()) {
      const auto waiting = std::size_t(turns_.waiting());
      std::lock_guard held(lock_);
      if (waiting + in_.size() < visitors_.size()) continue;  // somebody is on his way
      std::string all;
      for (auto& who : in_) all += (all.empty() ? "" : " ") + who;
      return all;
    }
  }

  struct Visitor {
    std::thread thread{};
    std::promise<void> mayLeave{};
  };
  std::atomic<double> time_ = 1000;
  cloud::Turns turns_;
  std::mutex lock_;
  std::vector<std::string> in_;
  std::map<std::string, Visitor> visitors_;
};

}  // namespace

TEST(Turns, ComeFirstToWhoeverHasHadLeast) {
  Door door(1);
  door.come("many/a");
  door.come("many/b");
  door.come("many/c");
  door.come("anna/");
  door.pass(5);
  EXPECT_EQ(door.leave("many/a"), "anna/");
  door.come("many/a");
  door.come("ben/");
  door.pass(1);
  EXPECT_EQ(door.leave("anna/"), "ben/");  // another name of the same house would not have helped
  EXPECT_EQ(door.leave("ben/"), "many/b");
  door.pass(1);
  door.come("anna/");
  EXPECT_EQ(door.leave("many/b"), "anna/");
  EXPECT_EQ(door.leave("anna/"), "many/c");
  EXPECT_EQ(door.leave("many/c"), "many/a");  // who has had five seconds
}

TEST(Turns, LeaveAPlaceToOtherHouses) {
  Door door(2);
  door.come("many/a");
  EXPECT_EQ(door.come("many/b"), "many/a");
  EXPECT_EQ(door.come("anna/"), "many/a anna/");
  EXPECT_EQ(door.leave("anna/"), "many/a");
  EXPECT_EQ(door.leave("many/a"), "many/b");
}

TEST(Turns, ThatAreFreeCountForNothing) {
  Door door(1);
  door.come("school/a", true);
  door.come("school/b");
  door.come("guesser/");
  door.pass(5);
  EXPECT_EQ(door.leave("school/a"), "school/b");
  door.come("school/a");
  door.pass(5);
  EXPECT_EQ(door.leave("school/b"), "guesser/");
}

TEST(Turns, PassOverWhoHasGone) {
  cloud::Turns turns(1);
  const auto first = std::make_unique<cloud::Turns::Turn>(turns, cloud::Turns::Visitor{.house = "anna"});
  EXPECT_THROW(cloud::Turns::Turn(turns, {.house = "ben", .isThere = [] { return false; }}),
               cloud::HttpError);
  EXPECT_EQ(turns.waiting(), 0);
}
