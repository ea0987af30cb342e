#include "app/parse/parsehandler_quillon.h"

#include <algorithm>

#include "app/parse/generations.h"
#include "app/parse/news.h"
#include "app/parse/parts.h"
#include "app/parse/quillon/lines.h"

namespace app {
namespace {

constexpr std::size_t maxSignUpUsernameLength = 16, maxSignUpPasswordLength = 16, maxSignUpEmailLength = 254,
                      maxSignUpFullNameLength = 64;

const ClientGeneration allInOneGeneration{
    .newSession = {{"sessionToken", ""},
                   {"userObjectId", ""},
                   {"username", ""},
                   {"fullname", ""},
                   {"isLoggedIn", false}},
    .newAppGlobal = newAppGlobalWithoutInterval,
    .hasOwnFiles = true,
    .roleFromServer = false,
    .keepsReviewRole = false,
    .storedSchoolSignIn = ClientGeneration::whileSignedIn,
    .reportsRefusedCalls = false,
    .packsReviewedBooks = true,
    .reviewPlaceholders = {{"revwrbookstatus", "Reviewer has not provided the book status"},
                           {"revwrbookcomments", "Reviewer has not provided the book comments"},
                           {"reviewcomments", ""}},
    .reviewListener = {logReviewResult, logReviewProgress},
    .logs = ClientGeneration::signIns,
};

std::string tooLong(const char* what, std::size_t limit) {
  return "ERROR: "s + what + " should be less than \t" + std::to_string(limit) + "\t characters.";
}

std::string whyNot(const Reply& reply) {
  return reply.timedOut() ? "Please check your network connection..." : reply.error;
}

}  // namespace

AllInOneClient& parsehandler_quillon() {
  static AllInOneClient client;
  return client;
}

AllInOneClient::AllInOneClient() : shared_(allInOneGeneration) {
  downloadFileNext = [this](auto& username) {
    if (bookDownload_.isRunning) return;
    if (bookDownload_.username.empty()) bookDownload_.username = username;
    fetchBooks();
  };
  stopProgressDialogOverride = [](auto& code) { print("stopProgressDialog: action = " + code); };
  backend::onSessionEnded([this](auto& token) {
    const Json session = shared_.implementation_->storedSession("");
    if (textAt(session, "sessionToken") == token)
      shared_.implementation_->updateStoredSession(textAt(session, "username"),
                                                   with("isLoggedIn", false, "sessionToken", ""));
  });
}

// ---- Records ----

Json AllInOneClient::init() {
  if (!fileExists(shared_.implementation_->sessionFile("")))
    print("loadUserSessionData(): User Session file not found. Creating one.....");
  return shared_.init("");
}

bool AllInOneClient::saveAppGlobalData(const Json& record) { return shared_.saveAppGlobalData(record); }

std::optional<Json> AllInOneClient::loadAppGlobalData() {
  auto record = shared_.loadAppGlobalData();
  if (!record) print("loadAppGlobalData: Saving App Global Data file failed");
  return record;
}

// ---- Accounts ----

bool AllInOneClient::loginUser(const std::string& username, const std::string& password,
                               const std::string& role, Json& appglobal) {
  print("login user " + username);
  return shared_.loginUser(username, password, role, appglobal);
}
void AllInOneClient::loginGlobalUser(const std::string& name, const std::string& password, Json& appglobal) {
  shared_.loginGlobalUser(name, password, appglobal);
}
bool AllInOneClient::logoutUser(const Json& session) { return shared_.logoutUser(session); }
std::string AllInOneClient::getpasswordval(const std::string& username, const std::string& password) {
  return shared_.getpasswordval(username, password);
}

void AllInOneClient::createUser(const std::string& username, const std::string& password,
                                const std::string& email, const std::string& fullname,
                                const std::string& age) {
  auto isPlain = [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
  };
  if (username.empty() || !std::ranges::all_of(username, isPlain))
    return print("ERROR: Username should only contain alphabets or numbers");
  const std::tuple<const char*, const std::string&, std::size_t> limits[] = {
      {"Username", username, maxSignUpUsernameLength},
      {"Password", password, maxSignUpPasswordLength},
      {"Email Id", email, maxSignUpEmailLength},
      {"FullName", fullname, maxSignUpFullNameLength}};
  for (auto& [what, text, limit] : limits)
    if (characterCount(text) > limit) return print(tooLong(what, limit));
  signUp(username, password, email, fullname, age);
}

DetachedTask AllInOneClient::signUp(std::string username, std::string password, std::string email,
                                    std::string fullname, std::string age) {
  print("Let us first find if the username or email id already matches an existing record");
  Reply taken = co_await run("getusers", with("newusername", username, "newuseremail", email));
  if (taken.failed()) co_return print("ERROR: " + whyNot(taken));
  if (!taken.first().is_null())
    co_return print(
        "ERROR: The username or email id matches an existing user. You need to change the same before trying "
        "again");
  print("Trying to create a new user with username = " + username);
  const std::int64_t now = unixTime();
  Reply account =
      co_await run("register", with("username", username, "password", password, "email", email, "fullname",
                                    fullname, "age", age, "createdAt", now, "updatedAt", now));
  if (account.failed()) co_return print("Error: " + whyNot(account));

  const std::string token = textAt(account.result, "sessionToken"),
                    objectId = textAt(account.result, "objectId");
  // If the stored record belongs to another user, `storedSession` returns a new one.
  Json session = shared_.implementation_->storedSession(username);
  session.update(with("username", username, "fullname", fullname, "email", email, "sessionToken", token,
                      "userObjectId", objectId, "isLoggedIn", true));
  backend::setSessionToken(token);
  if (!shared_.implementation_->saveUserSessionData(session))
    print("onCreateUser(): saving user session file failed");
  print("User created successfully - user objectId = " + objectId);
}

void AllInOneClient::requestPasswordReset(const std::string& email) {
  logOutcome(run("resetpassword", with("email", email)), "requestPasswordReset successful",
             "requestPasswordReset failed - error = \t");
}

void AllInOneClient::changePassword(const std::string& username, const std::string& newPassword) {
  logOutcome(run("updateuser", with("username", username, "newpassword", newPassword)),
             "Password change successful", "Password change failed - error = ");
}

// ---- Counters and files ----

static ReplyTask count(const std::string& objectClass, const std::string& objectId, const Json& counters) {
  Json request = with("class", objectClass, "objectId", objectId);
  request.update(counters);
  return run("incrementcounter", request);
}

void AllInOneClient::interestCountUpdate(const std::string& userObjectId, bool interested) {
  const int n = interested ? 1 : -1;
  const std::string user = "user objectId = \t" + userObjectId + "\t interestCount change";
  logOutcome(count("_User", userObjectId, with("interestCount", n)), user + "d by \t" + std::to_string(n),
             user + " failed", false);
}

void AllInOneClient::doRating(const std::string& bookObjectId, int stars) {
  const std::string book = "book objectId = \t" + bookObjectId + "\t ratingVal";
  logOutcome(count(booksPublishedClassName, bookObjectId, with("ratingVal", stars, "numUsersRated", 1)),
             book + " incremented by \t" + std::to_string(stars) + "\t and numUserRated by 1",
             book + "/numUsersRated increment failed - error = ");
}

void AllInOneClient::updateAssetsDownloadCount(const std::string& objectId) {
  logOutcome(count("Assets", objectId, with("downloadCount", 1)),
             "Asset downloadCount Counter update successful",
             "Asset downloadCount Counter update failed - error = \t");
}

static void download(const std::string& url, const Path& into, std::function<void()> then) {
  auto bytes = std::make_shared<std::string>("0");
  http({.url = url, .into = into},
       {.began =
            [](const HttpResponse& head) {
              auto size = head.headers.find("content-length");
              print(size == head.headers.end() ? "Download starting, size unknown"
                                               : "Download starting, estimated size: " + size->second);
            },
        .progress =
            [=](double got, double expected) {
              *bytes = formatNumber(got);
              print("Download progress: " + *bytes +
                    (expected > 0 ? " of estimated: " + formatNumber(expected) : ""));
            },
        .ended =
            [=](const HttpResponse& response) {
              if (!response.error.empty()) return print("Network error!");
              print("Download complete, total bytes transferred: " + *bytes);
              then();
            }});
}

void AllInOneClient::downloadBookZipFile(const std::string&, const std::string& url,
                                         const std::string& bookObjectId) {
  download(url, documents / "MyBook.Zip", [=] {
    logOutcome(count(booksPublishedClassName, bookObjectId, with("downloadCount", 1)),
               "downloadCount Counter update successful", "downloadCount Counter update failed - error = \t");
  });
}

void AllInOneClient::downloadBookIconFile(const std::string& url) {
  download(url, documents / "MyBook.png", [] {});
}

}  // namespace app
