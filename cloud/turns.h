// What only a few can have at a time. Whoever has had least of it lately comes first: many who ask for much
// wait for each other, and nobody else for them. Waiting counts, too, or newcomers would always be first.
#pragma once

#include <chrono>
#include <condition_variable>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace cloud {

class Turns {
 public:
  explicit Turns(int atATime) : free_(atATime) {}

  // Waits for the turn of `who`, which lasts as long as what it gives. Everybody has one at a time. `house`:
  // all who belong to it count together first, such as the names at which one address guesses.
  [[nodiscard]] std::shared_ptr<void> of(const std::string& who, const std::string& house = "");

 private:
  using Clock = std::chrono::steady_clock;
  struct Guest {
    double had = 0;  // seconds; half of it is forgotten every ten
    Clock::time_point seen{};
    int visits = 0;  // that have not ended
    bool isIn = false;
    double hadLately(Clock::time_point now) const;
  };
  struct Place {
    Guest &guest, &house;
    Clock::time_point came = Clock::now();
    bool isIn = false;
    std::condition_variable moved{};
  };
  Guest& greet(const std::string& name);
  void letIn();

  std::mutex lock_;
  int free_;
  std::map<std::string, Guest> guests_;
  std::list<Place*> waiting_;  // in the order in which they came
};

}  // namespace cloud
