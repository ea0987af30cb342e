// How much of the disk somebody may fill. What an account has sent counts until it is gone.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

class Room {
 public:
  explicit Room(Objects& objects);

  // These throw Refused, which says what is full. A file's place is held from before its first byte until it
  // is stored or given up.
  [[nodiscard]] std::shared_ptr<void> forFile(const Caller& caller, double size);
  void checkRecord(const Caller& caller, double size);

 private:
  void checkStrangers(double size);

  Objects& objects_;
  double forStrangers_;  // all of them together

  // Guarded by what holds the objects.
  std::map<std::string, double> coming_;  // by account
  double comingFromStrangers_ = 0;
  double ofStrangers_ = 0;  // what they had when it was counted, and all that they have sent since
  // The clock may have begun a moment ago, with the machine: this counts at the first call.
  std::chrono::steady_clock::time_point counted_ = std::chrono::steady_clock::now() - std::chrono::hours(1);
};

}  // namespace cloud
