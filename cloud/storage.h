// The file storage: objects by bucket and key, asked for with signed requests of somebody who is signed in.
// Their bytes stand in the folder "files" under random names, so that no key can lead anywhere.
#pragma once

#include "cloud/accounts.h"
#include "cloud/https.h"
#include "cloud/incoming.h"
#include "cloud/place.h"
#include "cloud/room.h"

namespace cloud {

class Storage {
 public:
  Storage(Objects& objects, Accounts& accounts, Room& room, const Place& place);

  void answer(const Request&, Response&, Body&);

  // Gives the ETag. `owner` is the account that sends it, "" for the service itself.
  // Throws, and changes nothing, unless it may replace the version with that ETag ("": there is none).
  using MayReplace = std::function<bool(const std::string& etag)>;
  std::string keep(const std::string& bucket, const std::string& key, Incoming& file,
                   const std::string& owner = "", const MayReplace& mayReplace = {});

  // Removes files that no object names: left by a kill between two steps. For the start, before there are
  // requests.
  void sweep();

 private:
  void check(const Request& request) const;
  void give(const Request&, Response&, const std::string& bucket, const std::string& key);
  std::string listing(const Request& request, const std::string& bucket);
  void replace(const std::string& bucket, const std::string& key, const std::function<void()>& change);
  engine::Rows find(const std::string& bucket, const std::string& key);

  Objects& objects_;
  Accounts& accounts_;
  Room& room_;
  std::string keyId_, secretKey_;
};

inline bool isClassroom(std::string_view cls) {
  return cls.starts_with("Classroom") && !cls.starts_with("ClassroomStudents");
}

// With a class go its pack and all works: whoever takes its code next is somebody else. What is to be printed
// stays for the desk.
bool removeWithFiles(Objects& objects, const std::string& cls, const Json& object);

// A new class begins without the works that have come too late for an older one with its code.
void removeOldWorks(Objects& objects, const std::string& cls, const Json& classroom);

// What lies there for this user of a school alone: rows of bucket and key.
engine::Rows worksOf(Objects& objects, const std::string& username);

}  // namespace cloud
