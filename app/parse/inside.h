// What the files of the cloud client share.
#pragma once

#include "app/parse/chain.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"

namespace app {

// What differs between the live client and its older generations; everything else is the same behaviour.
struct ClientGeneration {
  Json newSession;         // the session record of nobody
  Json (*newAppGlobal)();  // the first app-global record of a device
  std::vector<std::pair<std::string, std::string>>
      globalsKeys;                 // the service's settings, and where they are kept
  bool activateOnLoad = true;      // a stored session with a token signs its user in again
  bool roleFromServer = true;      // else an individual account is always a "Student"
  bool ageRequired = false;        // at sign-up
  bool stampPassedRecord = false;  // sign-up notes its user in the record it was given, not in the stored one
  bool schoolSignUpToast = true;
  bool clearTokenOnSignOut = true;
  bool reportSilentEnds = true;  // refused calls and lost steps end the busy dialog with a message
};
extern const ClientGeneration liveGeneration;

struct CloudClient::Inside {
  CloudClient& client;
  const ClientGeneration& generation;

  // ---- The stored records ----
  std::string appglobalFileName() const;
  Json loadUserSessionData(const std::string& username);
  bool saveUserSessionData(const Json& record);
  // The user is in: keeps the session, and notes the name so that the next start knows the user again.
  void signedIn(const Json& session, Json& appglobal);

  // ---- Accounts ----
  Chain signIn(std::string name, std::string password, Json& appglobal);
  Chain signInAtSchool(std::string username, std::string password, Json& appglobal);
  Chain signUp(std::string name, std::string password, std::string email, std::string fullname,
               std::string age, std::string school, std::string country, std::string city, Json& appglobal);
  Chain signUpAtSchool(std::string username, std::string password, std::string email, std::string fullname,
                       std::string role, Json& appglobal);
  Chain changeOwnPassword(Json session, std::string newPassword);
  Chain changeSchoolPassword(Json session, std::string oldPassword, std::string newPassword);
  Chain resetOwnPassword(std::string name);
  Chain resetSchoolPassword(std::string username);
  Chain changeUpgradedPassword(std::string name, std::string newPassword, std::string age,
                               std::string school);
  // A refused call ends the busy dialog, which would stay up otherwise. Always false, for `return
  // refuse(...)`.
  bool refuse(const std::string& message) const;

  // ---- Classrooms ----
  Json classroomList = Json::array();  // the classroom last found by its code, or last created
};

// The base64 text of the HMAC-SHA1 of name and password, under the key that all devices share.
std::string passwordHash(const std::string& username, const std::string& password);

// "Failed to sign-in." becomes the message for a lost connection, or the one that asks to try again.
std::string failure(const Reply& reply, const std::string& what);

// ---- Small helpers of names and paths ----
std::string schoolCodeOf(const Json& session);  // the first six characters of the user's name
std::string getPathPart(std::string_view text, char separator, bool last);
std::string getLastPart(std::string_view text, char separator);
bool copyDocumentsFile(const std::string& source, const std::string& destination);
bool emptyDirectory(const std::string& path, Base base = documents);  // keeps the folder itself
std::int64_t isoToEpoch(std::string_view text);

}  // namespace app
