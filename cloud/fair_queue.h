// A fair queue for a scarce resource: whoever has used it least is served first, so heavy users only delay
// each other.
#pragma once

#include <condition_variable>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>

namespace cloud {

class FairQueue {
 public:
  using Clock = std::function<double()>;  // in seconds
  explicit FairQueue(int slots, Clock clock = now) : freeSlots_(slots), clock_(std::move(clock)) {}

  struct Requester {
    // Members of a group share their usage. While a member has a slot, the last free slot is kept for
    // other groups.
    std::string group;
    std::string name = "";  // the member of the group; each member has only one slot at a time
    std::function<bool()> isConnected = [] { return true; };  // the wait ends when it returns false
  };

 private:
  // For how many seconds slots have been used. `total` includes the slots that are still in use.
  struct Usage {
    // `start` subtracts the time when a use begins, and `finish` adds the time when it ends. Together they
    // add the duration of the use.
    double used = 0;
    int active = 0, requests = 0;  // `requests`: waiting or active
    double total(double now) const { return used + active * now; }
    void arrive(double now, double baseline);
    void start(double now);
    void finish(double until);
  };
  struct Group : Usage {
    std::map<std::string, Usage> members{};
    // The highest usage that any member had when it got a slot. Members that are new, or return after a
    // break, start with at least this usage.
    double baseline = 0;
  };

 public:
  // Exclusive use of one slot until this object is destroyed. The constructor waits for a free slot, and
  // throws HttpError if the requester disconnects in the meantime.
  class Slot {
   public:
    Slot(FairQueue& queue, const Requester& requester);
    ~Slot();
    Slot(const Slot&) = delete;
    void excludeFromUsage() { isUncounted_ = true; }  // the use of this slot doesn't count

   private:
    friend FairQueue;
    FairQueue& queue_;
    Group* group_;
    Usage* member_;
    double since_ = 0;
    bool isAssigned_ = false, isUncounted_ = false;
    std::condition_variable assigned_{};
  };

  int waitingCount();

 private:
  static double now();
  void assignSlots();
  void removeIdle();

  std::mutex mutex_;
  int freeSlots_;
  const Clock clock_;
  std::map<std::string, Group> groups_;
  std::list<Slot*> waiting_;  // in the order of arrival
  // The highest usage that any group had when it got a slot. Groups that are new, or return after a break,
  // start with at least this usage. Otherwise they would be served before all others for a long time.
  double baseline_ = 0;
};

}  // namespace cloud
