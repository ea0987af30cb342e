// Disk quotas. What an account has sent counts until it is deleted.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

class Quotas {
 public:
  explicit Quotas(Objects& objects);

  void count();  // measures what unknown accounts have stored; call it at the start

  // These throw Refused if a quota or the disk is full. `reserveForFile` reserves space before the upload
  // starts, until the returned pointer is released; the caller stores there how many bytes it has kept.
  [[nodiscard]] std::shared_ptr<double> reserveForFile(const Caller& caller, double size);
  void checkRecord(const Caller& caller, double size);

 private:
  void checkUnknown(double size);

  Objects& objects_;
  double unknownQuota_;  // for all accounts together that are not known (`Caller::isKnown`)

  // Guarded by `Objects::lock`.
  std::map<std::string, double> reserved_;  // for uploads: by account, for unknown ones also by address
  double reservedByUnknown_ = 0;
  double usedByUnknown_ = 0;                   // at the last count, plus all that they have sent since
  std::map<std::string, double> lastWritten_;  // the size of each unknown account's records at its last write
  std::chrono::steady_clock::time_point lastCount_{};
};

}  // namespace cloud
