// The file storage: files by bucket and key. Each request needs a signature and a session token. The contents
// are in the folder "files" under random names, so that no key can lead out of this folder.
#pragma once

#include "cloud/accounts.h"
#include "cloud/config.h"
#include "cloud/https.h"
#include "cloud/incoming.h"
#include "cloud/quotas.h"

namespace cloud {

class Storage {
 public:
  Storage(Objects& objects, Accounts& accounts, Quotas& quotas, const Config& config);

  void answer(const Request&, Response&, Body&);

  // Stores a file and returns its ETag. `owner` is the account that sends it, "" for the service itself.
  // `mayReplace` gets the ETag of the present version, "" if there is none; if it returns false, `storeFile`
  // throws and changes nothing.
  using MayReplace = std::function<bool(const std::string& etag)>;
  std::string storeFile(const std::string& bucket, const std::string& key, IncomingFile& file,
                        const std::string& owner = "", const MayReplace& mayReplace = {});

  // Deletes files that the database doesn't list, for example after a crash during an upload. Call it at
  // start-up, before there are requests.
  void deleteOrphans();

 private:
  void checkSignature(const Request& request) const;
  void sendObject(const Request&, Response&, const std::string& bucket, const std::string& key);
  void replace(const std::string& bucket, const std::string& key, const std::function<void()>& change);
  engine::Rows find(const std::string& bucket, const std::string& key);

  Objects& objects_;
  Accounts& accounts_;
  Quotas& quotas_;
  std::string keyId_, secretKey_;
};

inline bool isClassroom(std::string_view cls) {
  return cls.starts_with("Classroom") && !cls.starts_with("ClassroomStudents");
}

// Throws Refused if `changes` give a classroom another code or school: its course pack and the pupils' works
// are found by them. The open courses have no such files.
void checkClassCode(const std::string& cls, const Json& changes, const Json& before);

// Deletes an object. If it is a classroom, also deletes its course pack and the pupils' works: otherwise they
// would appear in a new classroom with the same code. Files that are to be printed remain, because the admin
// command "order" needs them.
bool removeWithFiles(Objects& objects, const std::string& cls, const Json& object);

// Deletes works that arrived after their classroom was deleted. Call it before a new classroom with the same
// code is created.
void removeOldWorks(Objects& objects, const std::string& cls, const Json& classroom);

// Returns the bucket and key of each file that belongs to this school user: the works that the user has
// handed in, the copies of the user's works that the user or a teacher has ordered, and the user's own books
// that are to be printed.
engine::Rows worksOf(Objects& objects, const std::string& username);

}  // namespace cloud
