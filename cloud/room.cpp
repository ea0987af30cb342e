#include "cloud/room.h"

#include <sys/statvfs.h>

#include "cloud/answers.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

// Far more than anybody writes. A heavy query has to go through no more than that.
constexpr double mostRecords = 30e6, mostFiles = 2e9;

// What a small file counts as, so that nobody has too many of them to go through.
constexpr auto leastFile = "100000";

// Caller::isKnown() tells the same of one.
constexpr auto areKnown =
    " WHERE owner IN (SELECT objectId FROM objects WHERE class = '_User' AND fields ->> '$.reviewrole' IN "
    "('Editor', 'Reviewer', 'Both') UNION ALL SELECT objectId FROM secrets JOIN objects USING (class, "
    "objectId) WHERE (class < '_User' OR class > '_User') AND fields ->> '$.confirmed' IS NOT 0)";

double total(const Rows& rows) { return std::stod(rows.at(0)["size"]); }

struct statvfs disk() {
  struct statvfs disk {};
  statvfs(onDisk(documents / "").value_or(".").c_str(), &disk);
  return disk;
}

}  // namespace

Room::Room(Objects& objects) : objects_(objects) {
  const auto all = disk();
  forStrangers_ = double(all.f_blocks) * double(all.f_frsize) / 4;
}

// There may be any number of them, so only those are gone through who have sent something.
void Room::count() {
  auto held = objects_.hold();
  counted_ = std::chrono::steady_clock::now();
  double all = comingFromStrangers_;
  for (std::string table : {"files", "written"}) {
    const auto sum = "SELECT total(size) AS size FROM " + table;
    all += total(objects_.rows(sum + " WHERE EXISTS (SELECT 1 FROM secrets WHERE objectId = owner)")) -
           total(objects_.rows(sum + areKnown));
  }
  ofStrangers_ = all;
}

void Room::checkStrangers(double size) {
  // Some of it may be gone by now, and who gives up leaves what he had announced.
  if (ofStrangers_ + size > forStrangers_ && std::chrono::steady_clock::now() - counted_ > 1min) count();
  if (ofStrangers_ + size > forStrangers_)
    throw Refused{"New accounts share a part of the disk, and it is full. Please try again later."};
  ofStrangers_ += size;
}

std::shared_ptr<void> Room::forFile(const Caller& caller, double size) {
  const auto left = disk();
  if (double(left.f_bavail) * double(left.f_frsize) < size)
    throw Refused{"The disk of the services is full. Please tell the one who runs them."};
  auto held = objects_.hold();
  auto& coming = coming_[caller.objectId];
  const double sent = total(objects_.rows(
      "SELECT total(max(size, "s + leastFile + ")) AS size FROM files WHERE owner = ?", {caller.objectId}));
  // Teachers and reviewers send what many have made.
  const bool sendsMuch = caller.isKnown() && !caller.cls.starts_with("Students");
  if (!sendsMuch && sent + coming + size > mostFiles)
    throw Refused{"You have sent 2 GB, and one account has no more room."};
  if (!caller.isKnown()) checkStrangers(size);
  coming += size;
  if (!caller.isKnown()) comingFromStrangers_ += size;
  return {nullptr, [this, caller, size](void*) {
            auto held = objects_.hold();
            coming_[caller.objectId] -= size;
            if (!caller.isKnown()) comingFromStrangers_ -= size;
          }};
}

void Room::checkRecord(const Caller& caller, double size) {
  auto held = objects_.hold();
  const double written =
      total(objects_.rows("SELECT total(size) AS size FROM written WHERE owner = ?", {caller.objectId}));
  if (written + size > mostRecords)
    throw Refused{"You have written 30 MB, and one account has no more room."};
  if (!caller.isKnown()) checkStrangers(size);
}

}  // namespace cloud
