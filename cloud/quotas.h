// Disk quotas of accounts. Uploaded data counts until it is deleted. Accounts that anybody can create are
// called "unknown" here: `Caller::isKnown` is false for them. Besides the quotas of each account, there is
// one for all unknown accounts together.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

class Quotas {
 public:
  // Disk space for one upload, reserved until this object is destroyed.
  class Reservation {
   public:
    ~Reservation();
    Reservation(const Reservation&) = delete;
    void commit(double size) { storedSize_ = size; }  // the upload is stored, with this many bytes

   private:
    friend Quotas;
    Reservation(Quotas& quotas, const Caller& caller, double size);

    Quotas& quotas_;
    const Caller caller_;
    const double size_;
    double storedSize_ = 0;  // 0: the upload has failed
  };

  explicit Quotas(Objects& objects);

  void countUsage();  // measures what all unknown accounts have stored; call it at start-up

  // These throw Refused if the new data would exceed a quota. `reserveForFile` also throws if the disk is
  // full. Call `reserveForFile` before the upload starts.
  [[nodiscard]] Reservation reserveForFile(const Caller& caller, double size);
  void checkRecord(const Caller& caller, double size);

 private:
  void checkUnknown(double size);
  void changeReserved(const Caller& caller, double difference);

  Objects& objects_;
  double unknownQuota_;  // for all unknown accounts together

  // Guarded by `Objects::lock`.
  std::map<std::string, double> reserved_;  // by account, and for unknown accounts also by IP address
  double reservedByUnknown_ = 0;
  double usedByUnknown_ = 0;  // at the last count, plus what was stored since
  // For each unknown account that has written something since the last count: the total size that its records
  // had before its latest write.
  std::map<std::string, double> lastWritten_;
  std::chrono::steady_clock::time_point lastCount_{};
};

}  // namespace cloud
