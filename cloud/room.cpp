#include "cloud/room.h"

#include <sys/statvfs.h>

#include "cloud/answers.h"
#include "cloud/incoming.h"

namespace cloud {

using namespace engine;

namespace {

// Far more than anybody writes. A heavy query has to go through no more than that.
constexpr double mostRecords = 30e6, mostFiles = 2e9;

// On its way at a time, by accounts that anybody can make.
constexpr double mostFromOneAddress = 4e9;

// What a small file counts as, so that nobody has too many of them to go through.
constexpr int leastFile = 100'000;
const std::string sizeOfFiles =
    "total(max(CAST(size AS INTEGER), " + std::to_string(leastFile) + ")) AS size";

// Caller::isKnown() tells the same of one.
constexpr auto areKnown =
    " WHERE owner IN (SELECT objectId FROM objects WHERE class = '_User' AND fields ->> '$.reviewrole' IN "
    "('Editor', 'Reviewer', 'Both') UNION ALL SELECT objectId FROM secrets JOIN objects USING (class, "
    "objectId) WHERE (class < '_User' OR class > '_User') AND fields ->> '$.confirmed' IS NOT 0)";

double total(const Rows& rows) { return std::stod(rows.at(0)["size"]); }

}  // namespace

Room::Room(Objects& objects) : objects_(objects) {
  struct statvfs all {};
  statvfs(onDisk(documents / "").value_or(".").c_str(), &all);
  forStrangers_ = double(all.f_blocks) * double(all.f_frsize) / 4;
}

// There may be any number of them, so only those are gone through who have sent something.
void Room::count() {
  auto held = objects_.hold();
  counted_ = std::chrono::steady_clock::now();
  written_.clear();
  double all = 0;
  for (auto& sum : {"SELECT " + sizeOfFiles + " FROM files", "SELECT total(size) AS size FROM written"s}) {
    all += total(objects_.rows(sum + " WHERE EXISTS (SELECT 1 FROM secrets WHERE objectId = owner)")) -
           total(objects_.rows(sum + areKnown));
  }
  ofStrangers_ = all;
}

void Room::checkStrangers(double size) {
  const auto isFull = [&] { return ofStrangers_ + comingFromStrangers_ + size > forStrangers_; };
  if (isFull() && std::chrono::steady_clock::now() - counted_ > 1min) count();  // some may be gone by now
  if (isFull())
    throw Refused{"New accounts share a part of the disk, and it is full. Please try again later."};
}

std::shared_ptr<double> Room::forFile(const Caller& caller, double size) {
  if (!Incoming::hasRoomFor(size))
    throw Refused{"The disk of the services is full. Please tell the one who runs them."};
  size = std::max(size, double(leastFile));
  auto held = objects_.hold();
  const double sent =
      total(objects_.rows("SELECT " + sizeOfFiles + " FROM files WHERE owner = ?", {caller.objectId}));
  // Teachers and reviewers send what many have made.
  const bool sendsMuch = caller.isKnown() && !caller.cls.starts_with("Students");
  if (!sendsMuch && sent + coming_[caller.objectId] + size > mostFiles)
    throw Refused{"You have sent 2 GB, and one account has no more room."};
  if (!caller.isKnown()) {
    // Who sends slowly, under many names, would hold all of it for days.
    if (coming_[caller.from] + size > std::min(mostFromOneAddress, forStrangers_ / 2))
      throw Refused{"Many large files are coming from your network. Please try again later."};
    checkStrangers(size);
  }
  const auto hold = [this, caller](double size) {
    coming_[caller.objectId] += size;
    if (caller.isKnown()) return;
    coming_[caller.from] += size;
    comingFromStrangers_ += size;
  };
  hold(size);
  return {new double(0), [this, hold, size, isKnown = caller.isKnown()](double* stored) {
            auto held = objects_.hold();
            hold(-size);
            if (!isKnown && *stored > 0) ofStrangers_ += std::max(*stored, double(leastFile));
            delete stored;
          }};
}

void Room::checkRecord(const Caller& caller, double size) {
  auto held = objects_.hold();
  const double written =
      total(objects_.rows("SELECT total(size) AS size FROM written WHERE owner = ?", {caller.objectId}));
  if (written + size > mostRecords)
    throw Refused{"You have written 30 MB, and one account has no more room."};
  if (caller.isKnown()) return;
  // What has been refused since he wrote last, or replaced, takes no room.
  const auto before = written_.try_emplace(caller.objectId, written).first;
  ofStrangers_ += written - std::exchange(before->second, written);
  checkStrangers(size);
}

}  // namespace cloud
