#include "cloud/submissions.h"

#include <algorithm>
#include <set>

#include "cloud/answers.h"

namespace cloud {

using namespace engine;

namespace {

// What an editor reads, approves and publishes. All else in the record tells of the review.
constexpr std::string_view ofTheBook[] = {"title",       "description", "category",   "language", "bookType",
                                          "bookVersion", "isFree",      "isFeatured", "bookXml"};

constexpr auto sentTwice = "This book has been sent from another device, too. Please try again.";

// The `reviewstatus` that a book gets, and those that it may have until then.
const std::map<std::string, std::set<std::string>> comesFrom = {
    {"EdDld", {"Uploaded"}},       {"Assgn2Revwr", {"EdDld", "EdProc"}},
    {"RevwrDld", {"Assgn2Revwr"}}, {"RevwrDone", {"RevwrDld"}},
    {"EdProc", {"RevwrDone"}},     {"Done", {"EdDld", "EdProc"}}};

// Two editors, or one with two tablets, may have the same book in hand, and its author may send it again
// meanwhile. Nobody brings it back to where it was, or counts as published what nobody has read.
void checkReviewGoesOn(const Caller& caller, const Json& changes, const Json& before) {
  const std::string status = textAt(before, "status"), next = textAt(changes, "reviewstatus"),
                    state = status == "Uploaded" ? status : textAt(before, "reviewstatus");
  const bool isAuthor = next.empty() && textAt(before, "username") == caller.username;
  const auto isOther = [&](std::string_view field) {
    return changes.contains(field) && textAt(changes, field) != textAt(before, field);
  };
  if (isAuthor && textAt(changes, "status") == "Uploaded") {  // it begins anew
    // What he has sent later from another device may have come first. An older app's first archive comes by
    // itself, behind the record.
    const auto version = numberAt(changes, "bookVersion");
    if (version && !textAt(before, "bookXml").empty() && isOther("bookXml") &&
        *version <= numberAt(before, "bookVersion").value_or(0))
      throw Refused{sentTwice};
    return;
  }

  // Whoever reviews a book names the version that he has read. Older apps don't.
  const bool isOtherBook =
      status == "Reviewing" ? std::ranges::any_of(ofTheBook, isOther) : !isAuthor && isOther("bookXml");
  const auto from = comesFrom.find(next);
  const bool isRepeated =  // the answer got lost
      state == next && !isOther("status") && !isOther("editor") && !isOther("reviewer");
  const bool goesOn = textAt(changes, "status") == "Published"
                          ? state != "Uploaded"  // it is in the store by now, whoever has it in hand
                          : from == comesFrom.end() || from->second.contains(state) || isRepeated;
  if (isOtherBook || !goesOn) throw Refused{"Somebody else has gone on with this book."};
}

// An upload is its author's, and one book's: by its name editors tell books apart. With two devices he may
// have sent the same book once more since, and the older upload is gone.
void checkHasArrived(Objects& objects, const Caller& author, const std::string& address) {
  const std::string name = address.substr(std::min(address.find('/', 8), address.size() - 1) + 1);
  const bool isThere = objects.any("SELECT key FROM files WHERE bucket = '' AND key = ? AND owner = ?",
                                   {name, author.objectId}),
             isAnothers =
                 objects.any("SELECT id FROM objects WHERE username = ? AND " + uploadId +
                                 " = substr(?, 1, 20) AND class IN ('BooksCreated', 'ComicsCreated')",
                             {author.username, name});
  if (!isThere || isAnothers) throw Refused{sentTwice};
}

}  // namespace

void checkSubmission(Objects& objects, const Caller& caller, const Json& changes, const Json& before) {
  if (!before.is_null()) checkReviewGoesOn(caller, changes, before);
  const std::string address = textAt(changes, "bookXml");
  if (!address.empty() && address != textAt(before, "bookXml")) checkHasArrived(objects, caller, address);
}

}  // namespace cloud
