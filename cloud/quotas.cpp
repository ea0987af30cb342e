#include "cloud/quotas.h"

#include <sys/statvfs.h>

#include "cloud/errors.h"
#include "cloud/incoming.h"

namespace cloud {

using namespace engine;

namespace {

// Quotas of one account in bytes, far more than one person's own work needs. They also limit how much data a
// query has to go through. `reserveForFile` exempts those who send the work of many people.
constexpr double maxRecordBytes = 30e6, maxFileBytes = 2e9;

// Quota for simultaneous uploads from one IP address by unknown accounts, which anybody can create.
constexpr double maxPerAddress = 4e9;

// Smaller files count as this size, which limits their number.
constexpr int minFileSize = 100'000;
const std::string sizeOfFiles =
    "total(max(CAST(size AS INTEGER), " + std::to_string(minFileSize) + ")) AS size";

// An SQL condition for data of known accounts: confirmed school accounts, editors and reviewers. It selects
// the same accounts as `Caller::isKnown`.
constexpr auto ofKnownAccounts =
    " WHERE owner IN (SELECT objectId FROM objects WHERE class = '_User' AND fields ->> '$.reviewrole' IN "
    "('Editor', 'Reviewer', 'Both') UNION ALL SELECT objectId FROM secrets JOIN objects USING (class, "
    "objectId) WHERE (class < '_User' OR class > '_User') AND fields ->> '$.confirmed' IS NOT 0)";

double total(const Rows& rows) { return std::stod(rows.at(0)["size"]); }

}  // namespace

Quotas::Quotas(Objects& objects) : objects_(objects) {
  struct statvfs disk {};
  statvfs(fullPath(documents / "").value_or(".").c_str(), &disk);
  unknownQuota_ = double(disk.f_blocks) * double(disk.f_frsize) / 4;
}

// Adds up what all accounts have stored, and subtracts what the known accounts have stored. This is faster
// than going through all unknown accounts: anybody can create them, so there may be very many.
void Quotas::countUsage() {
  auto lock = objects_.lock();
  lastCount_ = std::chrono::steady_clock::now();
  lastWritten_.clear();
  double used = 0;
  for (auto& sum : {"SELECT " + sizeOfFiles + " FROM files", "SELECT total(size) AS size FROM written"s}) {
    used += total(objects_.rows(sum + " WHERE EXISTS (SELECT 1 FROM secrets WHERE objectId = owner)")) -
            total(objects_.rows(sum + ofKnownAccounts));
  }
  usedByUnknown_ = used;
}

void Quotas::checkUnknown(double size) {
  const auto isFull = [&] { return usedByUnknown_ + reservedByUnknown_ + size > unknownQuota_; };
  // Files may have been deleted since the last count.
  if (isFull() && std::chrono::steady_clock::now() - lastCount_ > 1min) countUsage();
  if (isFull()) throw Refused{"There is no more room for files of new accounts. Please try again later."};
}

void Quotas::changeReserved(const Caller& caller, double difference) {
  reserved_[caller.objectId] += difference;
  if (caller.isKnown()) return;
  reserved_[caller.from] += difference;
  reservedByUnknown_ += difference;
}

// Needs no lock of its own: its caller, `reserveForFile`, has locked the database.
Quotas::Reservation::Reservation(Quotas& quotas, const Caller& caller, double size)
    : quotas_(quotas), caller_(caller), size_(size) {
  quotas_.changeReserved(caller_, size_);
}

Quotas::Reservation::~Reservation() {
  const auto lock = quotas_.objects_.lock();
  quotas_.changeReserved(caller_, -size_);
  if (!caller_.isKnown() && storedSize_ > 0)
    quotas_.usedByUnknown_ += std::max(storedSize_, double(minFileSize));
}

Quotas::Reservation Quotas::reserveForFile(const Caller& caller, double size) {
  if (!IncomingFile::hasRoomFor(size))
    throw Refused{"Storymint's server is full. Please tell the person who looks after it."};
  size = std::max(size, double(minFileSize));
  auto lock = objects_.lock();
  const double sent =
      total(objects_.rows("SELECT " + sizeOfFiles + " FROM files WHERE owner = ?", {caller.objectId}));
  // Teachers, editors and reviewers send the work of many people.
  const bool sendsMuch = caller.isKnown() && !caller.cls.starts_with("Students");
  if (!sendsMuch && sent + reserved_[caller.objectId] + size > maxFileBytes)
    throw Refused{"Your account is full: you have already sent 2 GB."};
  if (!caller.isKnown()) {
    // One address can reserve at most half of the quota for unknown accounts. Otherwise slow uploads from
    // this address could keep the whole quota reserved for days.
    if (reserved_[caller.from] + size > std::min(maxPerAddress, unknownQuota_ / 2))
      throw Refused{"Many large files are coming from your network. Please try again later."};
    checkUnknown(size);
  }
  return {*this, caller, size};
}

void Quotas::checkRecord(const Caller& caller, double size) {
  auto lock = objects_.lock();
  const double written =
      total(objects_.rows("SELECT total(size) AS size FROM written WHERE owner = ?", {caller.objectId}));
  if (written + size > maxRecordBytes) throw Refused{"Your account is full: you have already written 30 MB."};
  if (caller.isKnown()) return;
  // `size` isn't added to the used space yet, because the record may still be refused, or replace an older
  // one. The space that it really needs is added at the account's next write.
  const auto before = lastWritten_.try_emplace(caller.objectId, written).first;
  usedByUnknown_ += written - std::exchange(before->second, written);
  checkUnknown(size);
}

}  // namespace cloud
