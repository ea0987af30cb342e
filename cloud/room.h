// How much of the disk somebody may fill. What an account has sent counts until it is gone.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

class Room {
 public:
  explicit Room(Objects& objects);

  void count();  // for the start: what strangers have. From then on it counts what they send

  // These throw Refused, which says what is full. A file's place is held from before its first byte until it
  // is stored or given up; what has been stored of it is noted there.
  [[nodiscard]] std::shared_ptr<double> forFile(const Caller& caller, double size);
  void checkRecord(const Caller& caller, double size);

 private:
  void checkStrangers(double size);

  Objects& objects_;
  double forStrangers_;  // all of them together

  // Guarded by what holds the objects.
  std::map<std::string, double> coming_;  // by account, and of strangers by address, too
  double comingFromStrangers_ = 0;
  double ofStrangers_ = 0;  // what they had when it was counted, and all that they have sent since
  std::map<std::string, double> written_;  // how much of it each of them had written when he wrote last
  std::chrono::steady_clock::time_point counted_{};
};

}  // namespace cloud
