// Sends the user's messages to the administrators of the services, and fetches the message that they last
// wrote to the user. Can also send a school's request to be registered, but no screen offers this.
#include "app/databases.h"
#include "app/main.h"
#include "app/parse/parts.h"
#include "app/toast.h"

namespace app {
namespace {

void createCommentsTable() {
  if (PBFGlobalDb) userTable("user");
}

DetachedTask pollMessage(CloudClient& client, std::string username, std::string field, std::int64_t since) {
  Reply users = co_await run("getusers", with(field.c_str(), since, "usernametosearch", username));
  // After a failure, the query is repeated when the title page opens the next time.
  if (users.failed() || !isSignedIn(username)) co_return;
  const std::string message = textAt(users.first(), "msg2user");
  // The first query for a user returns the last message, even if this device has it already. Such a message
  // isn't marked as new again.
  const bool isKnown = since <= 0 && client.getUserCommentsParams("msg") == message;
  if (!users.first().is_null() && !isKnown) client.writeUserComments(message, "new");
  gAppGlobalData["userMsgPollFreqLastQueryTime"] = unixTime();
  gAppGlobalData["userMsgPolledFor"] = username;
  client.saveAppGlobalData(gAppGlobalData);
}

// Each message repeats all earlier ones. Drops the oldest, since the service limits the size of a record.
std::string latestMessages(const std::string& messages) {
  constexpr std::size_t maxSize = 25'000;
  const std::string end = "\r\n\r\n\r\n";
  if (messages.size() <= maxSize) return messages;
  const std::size_t cut = messages.find(end, messages.size() - maxSize);
  return cut == messages.npos ? messages : messages.substr(cut + end.size());
}

void reportNotSent(const std::string& why) { deliver("MessageNotSent", {.value1 = why}); }

DetachedTask sendMessage(Json session, std::string text) {
  Reply stored =
      co_await run("updateuser", with("objectId", textAt(session, "userObjectId"), "msgfromuser", text));
  if (!isSignedIn(textAt(session, "username"))) co_return;  // another user may be writing a message now
  if (stored.failed())
    co_return reportNotSent(stored.refused ? "ERROR - " + stored.error
                                           : "Error: Network Error. Please try again later...");
  deliver("MessageSent");
  toast->show(
      "Thank you for sharing your feedback to Jubra N Grow Store. Your feedback will help us design more "
      "assets and cool features into this app.",
      5000ms);
}

DetachedTask requestSchool(Json details) {
  Reply existing = co_await query("SchoolsRegistered", with("adminemail", details["adminemail"]), 1);
  if (existing.failed()) co_return stopProgressDialog(failure(existing, "Failed to sign-up."));
  if (!existing.first().is_null())
    co_return stopProgressDialog(
        "ERROR - You have already submitted a sign-up request. Kindly wait till we send you confirmation "
        "email to your registered email address.");
  details["status"] = "NewRequest";
  Reply created = co_await createObject("SchoolsRegistered", details);
  stopProgressDialog(created.failed() ? failure(created, "Failed to sign-up.") : "SchoolRegistrationSuccess");
}

}  // namespace

void CloudClient::writeUserComments(const std::string& text, const std::string& mode) {
  createCommentsTable();
  if (mode == "new")
    PBFGlobalDb.run("INSERT OR REPLACE INTO user (ID, comment, hasSeen) VALUES (1, ?, 'false')", {text});
  if (mode == "seen") PBFGlobalDb.run("UPDATE user SET hasSeen = 'true' WHERE ID = 1");
}

std::optional<std::string> CloudClient::getUserCommentsParams(const std::string& kind) {
  createCommentsTable();
  auto rows = PBFGlobalDb.rows("SELECT comment, hasSeen FROM user WHERE ID = 1");
  if (kind == "msg") return rows.empty() ? "" : rows[0]["comment"];
  if (kind == "status" && !rows.empty()) return rows[0]["hasSeen"];
  return std::nullopt;
}

void CloudClient::writeCommentsStatus(const std::string& objectId) {
  StorymintGlobalDb.run("UPDATE CreatedBooksStats SET hasSeen = 'true' WHERE objectId = ?", {objectId});
}

bool CloudClient::getMsg2UserSinceLast(const Json& session, const std::string& field,
                                       const std::string& since) {
  if (!isTrue(session, "isGlobalUser")) return false;
  pollMessage(*this, textAt(session, "username"), field, isoToEpoch(since));
  return true;
}

bool CloudClient::putMsgFromUser(const Json& session, const std::string& text) {
  if (!isTrue(session, "isGlobalUser")) return false;
  const std::string message = latestMessages(text);
  if (message.empty())
    reportNotSent("Your message is too long. Please send it in several parts.");
  else
    sendMessage(session, message);
  return true;
}

bool CloudClient::registerSchool(Json details) {
  constexpr std::size_t maxLength = 254, maxPhoneLength = 24;
  const std::string refused =
      "ERROR - Failed to sign-up. Please fill in the school, its place, and your name and e-mail.";
  for (auto needed : {"fullname", "location", "adminname", "adminemail"})
    if (std::string value = textAt(details, needed); value.empty() || characterCount(value) > maxLength)
      return implementation_->refuse(refused);
  Json request =
      with("fullname", details["fullname"], "location", details["location"], "adminname",
           details["adminname"], "adminemail", details["adminemail"], "website", textAt(details, "website"),
           "adminphoneno", textAt(details, "adminphoneno"), "referralcode", textAt(details, "referralcode"));
  if (characterCount(textAt(request, "website")) > maxLength ||
      characterCount(textAt(request, "adminphoneno")) > maxPhoneLength)
    return implementation_->refuse("ERROR - Failed to sign-up. The website or the phone number is too long.");
  requestSchool(request);
  return true;
}

}  // namespace app
