// Shared by the files of the cloud client.
#pragma once

#include <deque>

#include "app/aws/s3.h"
#include "app/parse/incoming.h"
#include "app/parse/parsehandler.h"
#include "app/parse/review.h"
#include "app/parse/tasks.h"
#include "app/progress.h"
#include "engine/base/character_count.h"

namespace app {

using namespace cloud;

// The options in which the live client and its older generations (generations.h) differ.
struct ClientGeneration {
  Json newSession;         // the session record of a user before the first sign-in
  Json (*newAppGlobal)();  // the first app-global record of a device
  // Names of the service's settings, and of the fields of the app-global record that store them.
  std::vector<std::pair<std::string, std::string>> globalsKeys;
  // True: the client stores one session record for all users, and its own app-global record, both
  // unencrypted.
  bool hasOwnFiles = false;
  bool activateOnLoad = true;   // a stored session with a token signs its user in again
  bool roleFromServer = true;   // else an individual account is always a "Student"
  bool keepsReviewRole = true;  // stores an individual account's role in the review of books
  bool ageRequired = false;     // at sign-up
  // When a user has signed up for an individual account, the user's name is saved in an app-global record.
  // True: in the record that the caller has passed, which then replaces the one that is stored on this
  // device. False: only in the stored record.
  bool updatesPassedRecord = false;
  bool schoolSignUpToast = true;
  // Whether a school account can sign in by the session record alone, with its password hash and its role.
  enum { never, whileSignedIn, afterSignOut } storedSchoolSignIn = never;
  bool reportsRefusedCalls = true;  // refused calls close the busy dialog with a message
  // Packs reviewed books before it uploads them, and expects the packages for the store in the documents
  // folder.
  bool packsReviewedBooks = false;
  // If the reviewer of a book has left fields empty, the editor's list of books contains these texts instead.
  Json reviewPlaceholders = Json::object();
  ReviewListener reviewListener{endReviewDialog, showSyncMessages};
  enum { paths, shortPaths, records, signIns } logs = paths;  // which additional lines the client logs
};
extern const ClientGeneration liveGeneration;

// An app-global record that a caller has passed to a request, which changes it after the reply. Only the
// app's own record is sure to exist by then. Any other record is copied, and the caller doesn't see the
// changes.
class PassedRecord {
 public:
  PassedRecord(Json& record) : isOurs_(&record == &gAppGlobalData), copy_(isOurs_ ? Json() : record) {}
  Json& get() { return isOurs_ ? gAppGlobalData : copy_; }

 private:
  bool isOurs_;
  Json copy_;
};

struct ScopedFlag {  // sets a flag during its lifetime
  explicit ScopedFlag(bool& flag) : flag(flag) { flag = true; }
  ~ScopedFlag() { flag = false; }
  bool& flag;
};

struct CloudClient::Implementation {
  CloudClient& client;
  const ClientGeneration& generation;

  // ---- The stored records (records.cpp) ----
  std::string appglobalFileName() const;
  std::string lastUser;  // the last user in the app-global record that this app has loaded or saved
  std::string encode(const Json& record) const;
  std::optional<Json> decode(const Path& file) const;  // none: the file is missing or can't be read
  Path sessionFile(const std::string& username) const;
  Json storedSession(const std::string& username) const;  // `newSession` if there is no record
  Json loadUserSessionData(const std::string& username);  // requests use its token from now on
  bool saveUserSessionData(const Json& record);
  // Updates the stored record of this user, even if somebody else has signed in since. Returns false if the
  // disk is full.
  bool updateStoredSession(const std::string& username, const Json& changes);
  // Saves the session of a user who has signed in, and the user's name, by which the app finds the session
  // when it starts the next time. Returns false if the disk is full.
  bool saveSignIn(const Json& session, Json& appglobal);
  // Returns the earlier usernames of the session's account, if this device has session records for them.
  std::vector<std::string> formerNames(const Json& session) const;
  void sessionEnded(const std::string& token);

  // ---- Accounts (accounts.cpp) ----
  DetachedTask signIn(std::string name, std::string password, PassedRecord appglobal);
  DetachedTask signInAtSchool(std::string username, std::string password, std::string role,
                              PassedRecord appglobal);
  // Signs in a school account with its session record on this device, without the services. Only older
  // clients can do this. `undecided`: the record isn't sufficient. `refused`: the record has another role, or
  // the new session can't be saved. `isUnanswered`: the services were asked before, and didn't answer.
  enum class RecordSignIn { undecided, refused, signedIn };
  RecordSignIn signInFromRecord(const std::string& username, const std::string& password,
                                const std::string& role, Json& appglobal, bool isUnanswered = false);
  DetachedTask awaitSession(std::string username, std::string hash);
  Json sessionOf(const std::string& name, const std::string& password, const Json& account);
  Json sessionAtSchool(const std::string& username, const std::string& password, const Json& school,
                       const Json& account);
  DetachedTask signUp(std::string name, std::string password, std::string email, std::string fullname,
                      std::string age, std::string school, std::string country, std::string city,
                      PassedRecord appglobal);
  DetachedTask signUpAtSchool(std::string username, std::string password, std::string email,
                              std::string fullname, std::string role, PassedRecord appglobal);
  bool isChangingPassword = false;
  DetachedTask changeOwnPassword(Json session, std::string oldPassword, std::string newPassword);
  DetachedTask resetOwnPassword(std::string name);
  DetachedTask resetSchoolPassword(std::string username);
  DetachedTask changeUpgradedPassword(std::string name, std::string newPassword, std::string age,
                                      std::string school);
  // Closes the busy dialog with a message after a refused call, if the client `reportsRefusedCalls`. Always
  // returns false, so that callers can return the result.
  bool refuse(const std::string& message) const;

  // ---- Classrooms (classrooms.cpp) ----
  DetachedTask makeClassroom(Json session, Json classroom, std::string packUrl);
  DetachedTask joinByCode(Json session, std::string classcode);
  Json foundClassroom;  // the class that was last found by its code
  // Objects that may exist although their creation timed out: a classroom (its code) and an order.
  std::string unconfirmedClassroom;
  Json unconfirmedOrder;

  // ---- Activities (activities.cpp) ----
  DetachedTask sendWork(Json session, std::string classcode, std::string activity, std::string name,
                        Path archive);
  DetachedTask orderBook(Json session, std::string name, Path archive);
  DetachedTask sendFeedback(Json session, std::string classcode, std::string activity, Json files);

  // ---- Review and publication (publication.cpp) ----
  ReviewList lastReviewList;  // the list of the last sync, to continue its downloads; empty during a sync
  DetachedTask approve(Json request);
  // Uploads a book's files and writes its record in the store. Returns the record's id, or what has failed.
  Task<ReviewResult> putIntoStore(Json request, Json book);
  DetachedTask downloadPublishedBooks(std::string username);  // continues where the last call has stopped
  // Approvals for which the services haven't confirmed that the submitted book is now marked as published.
  // The key is the id of the submitted book, the value is the id of its record in the store.
  std::map<std::string, std::string> unconfirmedApprovals;
  struct {  // the state of `downloadPublishedBooks`
    bool isRunning = false;
    std::string username;
    std::deque<std::string> books;  // URLs of the books that are left
    // How many of the backend's classes of books have been queried. Each is queried only once while the app
    // runs.
    int classes = 0;
  } bookDownload;
};

// Whether this user is still signed in. Another user may have signed in before a reply arrives.
bool isSignedIn(const std::string& username);

// The backend classes and the storage of a user's school. Users without a school belong to "global", the
// school of the open courses, which has no storage.
struct School {
  explicit School(const Json& session);
  std::string folder(const std::string& classcode) const { return code + "/" + classcode + "/"; }
  bool hasStorage() const { return !storage.bucketName.empty() && !storage.host.empty(); }

  std::string code;  // "global", or the first part of the usernames at the school, such as "sch001"
  std::string classrooms, memberships, teachers, students;  // classes of the backend
  s3::Bucket storage;
};

bool isWithEditor(const Json& submitted);  // the editor can assign, reject or publish the book
bool hasReviewRole(const Json& session, std::string_view role);  // "Both" counts for either

// Returns the HMAC-SHA1 of name and password as base64, with a key that all devices share.
std::string passwordHash(const std::string& username, const std::string& password);

inline Task<s3::Result> downloadFromStorage(s3::Bucket bucket, std::string folder, std::string name,
                                            Path into) {
  return Task<s3::Result>([=](auto done) { s3::downloadFile(bucket, folder, name, into, done); });
}
// Looks up the version of a file in the storage.
inline Task<s3::Result> lookUpInStorage(s3::Bucket bucket, std::string folder, std::string name) {
  return Task<s3::Result>([=](auto done) { s3::getETagValue(bucket, folder, name, done); });
}
inline Task<s3::Result> uploadToStorage(s3::Bucket bucket, std::string folder, std::string name, Path from,
                                        s3::Headers headers = {}) {
  return Task<s3::Result>([=](auto done) { s3::uploadFile(bucket, folder, name, from, done, headers); });
}

// A version in the storage is identified by its ETag, which is the MD5 of the file.
inline std::string etagOf(const Path& archive) { return hex(md5(readFile(archive).value_or(""))); }

// Returns the precondition for an upload that may only replace the version that `lookup` has found. If
// somebody else has uploaded since, the upload ends with a conflict.
inline s3::Headers ifUnchanged(const s3::Result& lookup) {
  if (lookup.isMissing()) return {{"If-None-Match", "*"}};
  if (lookup.etag == s3::unknownEtag) return {};
  return {{"If-Match", "\"" + lookup.etag + "\""}};
}

// Returns an error message: `what` has failed, followed by the service's own reason or by what to do.
std::string failure(const Reply& reply, const std::string& what);
std::string storageFailure(const s3::Result& result, const std::string& what);

// ---- Small helpers of names and paths (records.cpp) ----
std::string getLastPart(std::string_view text, char separator);  // "a/b/c.zip" gives "c.zip"
bool emptyDirectory(const Path& folder);                         // keeps the folder itself

}  // namespace app
