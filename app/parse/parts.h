// What the files of the cloud client share.
#pragma once

#include <deque>

#include "app/aws/s3.h"
#include "app/parse/arrivals.h"
#include "app/parse/chain.h"
#include "app/parse/parsehandler.h"
#include "app/parse/review.h"
#include "app/progress.h"
#include "engine/base/letters.h"

namespace app {

using namespace cloud;

// What differs between the live client and its older generations; everything else is the same behaviour.
struct ClientGeneration {
  Json newSession;         // the session record of nobody
  Json (*newAppGlobal)();  // the first app-global record of a device
  std::vector<std::pair<std::string, std::string>>
      globalsKeys;                 // the service's settings, and where they are kept
  bool hasOwnFiles = false;        // one session and one app-global record, readable, apart from all others'
  bool activateOnLoad = true;      // a stored session with a token signs its user in again
  bool roleFromServer = true;      // else an individual account is always a "Student"
  bool keepsReviewRole = true;     // of an individual account
  bool ageRequired = false;        // at sign-up
  bool stampPassedRecord = false;  // sign-up notes its user in the record it was given, not in the stored one
  bool schoolSignUpToast = true;
  // Whether the session record alone can sign a school's account in, by its password's hash and its role.
  enum { never, whileSignedIn, afterSignOut } storedSchoolSignIn = never;
  bool reportSilentEnds = true;     // refused calls and lost steps end the busy dialog with a message
  bool packsReviewedBooks = false;  // by itself before it hands them on; their packages lie in the documents
  Json unsaidReview = Json::object();  // stands in an editor's list where the reviewer has said nothing
  ReviewTeller tellReview{endReviewDialog, showBesideList};
  enum { paths, shortPaths, records, signIns } logs = paths;  // what its log tells besides
};
extern const ClientGeneration liveGeneration;

// An app-global record that a caller has passed. When the answer comes, only the app's own is sure to be
// there still: any other is a copy, and its caller hears no more of it.
class PassedRecord {
 public:
  PassedRecord(Json& record) : isOurs_(&record == &gAppGlobalData), copy_(isOurs_ ? Json() : record) {}
  Json& get() { return isOurs_ ? gAppGlobalData : copy_; }

 private:
  bool isOurs_;
  Json copy_;
};

struct Busy {  // as long as it lives
  explicit Busy(bool& flag) : flag(flag) { flag = true; }
  ~Busy() { flag = false; }
  bool& flag;
};

struct CloudClient::Inside {
  CloudClient& client;
  const ClientGeneration& generation;

  // ---- The stored records (records.cpp) ----
  std::string appglobalFileName() const;
  std::string encode(const Json& record) const;
  std::optional<Json> decode(const Path& file) const;  // none when there is no such file, or it can't be read
  Path sessionFile(const std::string& username) const;
  Json storedSession(const std::string& username) const;  // the record of nobody when there is none
  Json loadUserSessionData(const std::string& username);  // and goes on with it
  bool saveUserSessionData(const Json& record);
  // Changes what is stored of this user at this moment, whoever is signed in by now. False: the disk is full.
  bool keep(const std::string& username, const Json& changes);
  // The user is in: keeps the session, and notes the name so that the next start knows the user again.
  // False: the disk is full.
  bool signedIn(const Json& session, Json& appglobal);
  std::vector<std::string> formerNames(const Json& session) const;  // of the same account, on this device
  void sessionEnded(const std::string& token);

  // ---- Accounts (accounts.cpp) ----
  Chain signIn(std::string name, std::string password, PassedRecord appglobal);
  Chain signInAtSchool(std::string username, std::string password, std::string role, PassedRecord appglobal);
  // None: the session record can't decide it. False: the user isn't let in, and has been told so.
  std::optional<bool> signInFromRecord(const std::string& username, const std::string& password,
                                       const std::string& role, Json& appglobal, bool isUnanswered = false);
  Chain awaitSession(std::string username, std::string hash);
  Json sessionOf(const std::string& name, const std::string& password, const Json& account);
  Json sessionAtSchool(const std::string& username, const std::string& password, const Json& school,
                       const Json& account);
  Chain signUp(std::string name, std::string password, std::string email, std::string fullname,
               std::string age, std::string school, std::string country, std::string city,
               PassedRecord appglobal);
  Chain signUpAtSchool(std::string username, std::string password, std::string email, std::string fullname,
                       std::string role, PassedRecord appglobal);
  bool isChangingPassword = false;
  Chain changeOwnPassword(Json session, std::string oldPassword, std::string newPassword);
  Chain resetOwnPassword(std::string name);
  Chain resetSchoolPassword(std::string username);
  Chain changeUpgradedPassword(std::string name, std::string newPassword, std::string age,
                               std::string school);
  // A refused call ends the busy dialog, which would stay up otherwise. Always false, for `return
  // refuse(...)`.
  bool refuse(const std::string& message) const;

  // ---- Classrooms (classrooms.cpp) ----
  Chain makeClassroom(Json session, Json classroom, std::string packUrl);
  Chain joinByCode(Json session, std::string classcode);
  Json classroomFound;  // by its code, the last time that somebody joined
  // What may be there although no answer came: a classroom, by its code, and an order.
  std::string unansweredClassroom;
  Json unansweredOrder;

  // ---- Activities (activities.cpp) ----
  Chain sendWork(Json session, std::string classcode, std::string activity, std::string name, Path archive);
  Chain orderBook(Json session, std::string name, Path archive);
  Chain sendFeedback(Json session, std::string classcode, std::string activity, Json files);

  // ---- Review and publication (publication.cpp) ----
  BooksToFetch booksToFetch;  // what the last sync has left; empty while one runs
  Chain approve(Json request);
  // Of a new book: its files and its record. Gives the record's id, or what has failed.
  Awaited<ReviewNews> putIntoStore(Json request, Json book);
  Chain pullPublishedBooks(std::string username);  // goes on where the last pull has stopped
  // The store's book for each submitted one whose approval has not come to its end, in this run.
  std::map<std::string, std::string> publishedBooks;
  struct {
    bool isRunning = false;
    std::string username;
    std::deque<std::string> books;  // addresses of those that are still to come
    int classes = 0;                // it goes through them once a run
  } pull;
};

// Still, when an answer comes.
bool isSignedIn(const std::string& username);

// Where a user's classrooms lie: in the school's own classes and storage. The open courses, for those who
// belong to no school, make up a school of their own, without a storage.
struct School {
  explicit School(const Json& session);
  std::string folder(const std::string& classcode) const { return code + "/" + classcode + "/"; }
  bool hasStorage() const { return !storage.bucketName.empty() && !storage.host.empty(); }

  std::string code;                                         // begins its members' names
  std::string classrooms, memberships, teachers, students;  // classes of the backend
  s3::Bucket storage;
};

bool isWithEditor(const Json& submitted);                        // who may hand it on, reject or publish it
bool hasReviewRole(const Json& session, std::string_view role);  // "Both" counts for either

// The base64 text of the HMAC-SHA1 of name and password, under the key that all devices share.
std::string passwordHash(const std::string& username, const std::string& password);

// A file of the storage, fetched while the app goes on: gives the status.
inline Awaited<std::string> stored(s3::Bucket bucket, std::string folder, std::string name, Path into) {
  return Awaited<std::string>([=](auto done) { s3::downloadFile(bucket, folder, name, into, done); });
}

// Which version is there.
inline Awaited<std::string> lookedUp(s3::Bucket bucket, std::string folder, std::string name) {
  return Awaited<std::string>([=](auto done) { s3::getETagValue(bucket, folder, name, done); });
}

// One that goes there.
inline Awaited<std::string> sent(s3::Bucket bucket, std::string folder, std::string name, Path from,
                                 s3::Headers headers = {}) {
  return Awaited<std::string>([=](auto done) { s3::uploadFile(bucket, folder, name, from, done, headers); });
}

// What marks a version in the storage: a file's own mark is the one that it gets there.
const std::string noEtag = "noetagvalue";  // of a version whose mark nobody knows
inline std::string versionOf(const Path& archive) { return hex(md5(readFile(archive).value_or(""))); }

// For an upload that may replace only the version that was there when it was looked up, with this status:
// somebody else may be sending just now. Then it ends with `overtakenStatus`.
inline const std::string overtakenStatus = "412";
inline s3::Headers onlyOver(const std::string& there) {
  const std::string etag = s3::getEtagFromStatus(there);
  if (there == "404") return {{"If-None-Match", "*"}};
  if (etag == noEtag) return {};
  return {{"If-Match", "\"" + etag + "\""}};
}

// What failed, and then what the service has to say, or to check the connection, or to try again.
std::string failure(const Reply& reply, const std::string& what);
std::string storageFailure(const std::string& status, const std::string& what);

// ---- Small helpers of names and paths (records.cpp) ----
std::string getLastPart(std::string_view text, char separator);  // "a/b/c.zip" gives "c.zip"
bool emptyDirectory(const Path& folder);                         // keeps the folder itself

}  // namespace app
