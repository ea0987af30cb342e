// What only a few can have at a time. Whoever has had least of it comes first: many who ask for much wait for
// each other, and nobody else for them.
#pragma once

#include <condition_variable>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>

namespace cloud {

class Turns {
 public:
  using Clock = std::function<double()>;  // in seconds
  explicit Turns(int places, Clock clock = now) : free_(places), clock_(std::move(clock)) {}

  struct Visitor {
    std::string house;      // its visitors share what it gets, and leave the last place to others
    std::string name = "";  // has one turn at a time
    std::function<bool()> isThere = [] { return true; };  // who has gone waits no longer
  };

 private:
  // What somebody has had, in seconds. While he is in, it grows with the time.
  struct Share {
    double had = 0;
    int in = 0, visits = 0;  // a visit begins with waiting
    double by(double now) const { return had + in * now; }
    void greet(double now, double least);
    void enter(double now);
    void leave(double until);
  };
  struct House : Share {
    std::map<std::string, Share> visitors{};
    double least = 0;
  };

 public:
  // Begins when the visitor may come in, and lasts as long as this lives. Throws HttpError when he has gone.
  class Turn {
   public:
    Turn(Turns& turns, const Visitor& visitor);
    ~Turn();
    Turn(const Turn&) = delete;
    void costsNothing() { isFree_ = true; }  // it counts as if he had never had it

   private:
    friend Turns;
    Turns& turns_;
    House* house_;
    Share* visitor_;
    double since_ = 0;
    bool isIn_ = false, isFree_ = false;
    std::condition_variable moved_{};
  };

  int waiting();

 private:
  static double now();
  void letIn();
  void forget();

  std::mutex lock_;
  int free_;
  const Clock clock_;
  std::map<std::string, House> houses_;
  std::list<Turn*> waiting_;  // in the order in which they came
  // What the last one who came in had had. Whoever is new begins there, and so does who has been away:
  // neither another name nor patience puts anybody ahead for long.
  double least_ = 0;
};

}  // namespace cloud
