#include "cloud/submissions.h"

#include <algorithm>
#include <set>

#include "cloud/errors.h"

namespace cloud {

using namespace engine;

namespace {

// The fields of the book itself, which an editor reads, approves and publishes.
constexpr std::string_view bookFields[] = {"title",       "description", "category",   "language", "bookType",
                                           "bookVersion", "isFree",      "isFeatured", "bookXml"};

constexpr auto sentTwice = "This book has been sent from another device, too. Please try again.";

// For each new `reviewstatus`, the states from which a book can reach it.
const std::map<std::string, std::set<std::string>> previousStates = {
    {"EdDld", {"Uploaded"}},       {"Assgn2Revwr", {"EdDld", "EdProc"}},
    {"RevwrDld", {"Assgn2Revwr"}}, {"RevwrDone", {"RevwrDld"}},
    {"EdProc", {"RevwrDone"}},     {"Done", {"EdDld", "EdProc"}}};

// Two editors, or one with two tablets, may be working on the same book, and its author may submit it again
// in the meantime. So this function refuses a step if the book isn't in the right state for it, or if the
// changes were made for another version of the book.
void checkReviewStep(const Caller& caller, const Json& changes, const Json& before) {
  const std::string status = textAt(before, "status"), next = textAt(changes, "reviewstatus"),
                    state = status == "Uploaded" ? status : textAt(before, "reviewstatus");
  const bool isAuthor = next.empty() && textAt(before, "username") == caller.username;
  const auto differs = [&](std::string_view field) {
    return changes.contains(field) && textAt(changes, field) != textAt(before, field);
  };
  if (isAuthor && textAt(changes, "status") == "Uploaded") {  // the review starts again
    // Refuses the book if the same or a later version has already arrived from another device. A record
    // without `bookXml` isn't complete yet: older apps add this field with a second request.
    const auto version = numberAt(changes, "bookVersion");
    if (version && !textAt(before, "bookXml").empty() && differs("bookXml") &&
        *version <= numberAt(before, "bookVersion").value_or(0))
      throw Refused{sentTwice};
    return;
  }

  // Editors and reviewers send the `bookXml` that they have read, which shows whether the author has replaced
  // it since. Older apps don't send it.
  const bool isOtherBook =
      status == "Reviewing" ? std::ranges::any_of(bookFields, differs) : !isAuthor && differs("bookXml");
  const auto from = previousStates.find(next);
  const bool isRepeated =  // a retry after the response got lost
      state == next && !differs("status") && !differs("editor") && !differs("reviewer");
  // An editor's app puts the book into the store before it sets the status "Published". The record has to
  // match the store, so every state except "Uploaded" allows this step. "Uploaded" means that the author has
  // submitted the book again.
  const bool isNextStep = textAt(changes, "status") == "Published"
                              ? state != "Uploaded"
                              : from == previousStates.end() || from->second.contains(state) || isRepeated;
  if (isOtherBook || !isNextStep) throw Refused{"Somebody else has gone on with this book."};
}

// Checks that the upload exists, and that it belongs to the author and to no other book. Editors tell books
// apart by the names of their uploads. An upload is missing if the author has sent the book again from
// another device, because this deletes the older upload.
void checkUpload(Objects& objects, const Caller& author, const std::string& address) {
  const std::string name = address.substr(std::min(address.find('/', 8), address.size() - 1) + 1);
  const bool exists = objects.any("SELECT key FROM files WHERE bucket = '' AND key = ? AND owner = ?",
                                  {name, author.objectId}),
             isInUse = objects.any("SELECT id FROM objects WHERE username = ? AND " + uploadId +
                                       " = substr(?, 1, 20) AND class IN ('BooksCreated', 'ComicsCreated')",
                                   {author.username, name});
  if (!exists || isInUse) throw Refused{sentTwice};
}

}  // namespace

void checkSubmission(Objects& objects, const Caller& caller, const Json& changes, const Json& before) {
  if (!before.is_null()) checkReviewStep(caller, changes, before);
  const std::string address = textAt(changes, "bookXml");
  if (!address.empty() && address != textAt(before, "bookXml")) checkUpload(objects, caller, address);
}

}  // namespace cloud
