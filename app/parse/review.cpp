// The review of submitted books. A book's `reviewstatus` tells in whose hands it is:
//   EdDld (the editor has taken it up) -> Assgn2Revwr -> RevwrDld -> RevwrDone -> EdProc (it is back) -> Done
// Editor and reviewer work on "Review/<folder>/" of their own documents, and hand the book to each other as
// an archive in the review storage.
#include "app/main.h"
#include "app/parse/inside.h"
#include "app/toast.h"

namespace app {

using News = ReviewNews;

bool hasReviewRole(const Json& session, std::string_view role) {
  const std::string own = textAt(session, "reviewrole");
  return own == role || own == "Both";
}

bool isWithEditor(const Json& submitted) {
  const std::string state = textAt(submitted, "reviewstatus");
  return state == "EdDld" || state == "EdProc";
}

ReviewedBook::ReviewedBook(const Json& submitted) {
  const std::string address = textAt(submitted, "bookXml");
  archive = getLastPart(address.substr(0, address.find_first_of("?#")), '/');  // what follows names no file
  if (archive.size() > 4) folder = archive.substr(0, archive.size() - 4);
  if (!isPathPart(folder)) archive = folder = "";
}

namespace {

const std::string reviewFolder = "VYP/Review/";
s3::Bucket reviewStorage() { return {setting("reviewBucket"), setting("storageHost")}; }

const std::string received =
    "Dear Author,/nThank you for submitting your book. We are currently reviewing your book. We will get "
    "back to you shortly./nRegards,/nJubra N Grow Team";

// ---- Fetching the books that wait ----

// A book of the list. One with a `next` state has to be fetched first, and then moves on to it.
Json entryOf(const Json& book, const std::string& next = "") {
  Json entry = Json::object();
  for (auto field : {"objectId", "title", "username", "bookXml", "editor", "reviewer", "revwrbookstatus",
                     "revwrbookcomments", "reviewcomments"})
    if (book.contains(field)) entry[field] = book[field];
  entry["reviewstatus"] = next.empty() ? textAt(book, "reviewstatus") : next;
  entry["status"] = next.empty() ? textAt(book, "reviewstatus") : "Initialized";
  return entry;
}

Json newStateOf(const Json& entry) {
  Json changes = with("reviewstatus", entry["reviewstatus"], "updatedAt", clockTime());
  if (entry["reviewstatus"] != "EdDld") return changes;
  changes["status"] = "Reviewing";
  changes["comments"] = received;
  changes["editor"] = entry["editor"];
  return changes;
}

Awaited<std::string> fromReviewStorage(std::string name, Path into) {
  return Awaited<std::string>(
      [=](auto done) { s3::downloadFile(reviewStorage(), reviewFolder, name, into, done); });
}

// An address that an author's app got from the service. Any other could lead the editor's app anywhere, and
// one with ":///" is never asked for, which would look as if the services were silent.
bool isUploaded(const std::string& address) {
  if (address.find(":///") != address.npos) return false;
  return address.starts_with("https://" + setting("applicationId") + "/") ||
         address.starts_with(setting("webAddress") + "/");
}

const std::string unreadable = "Unreadable", unkept = "Unkept";

// Fetches the books of the list that wait for it, one after another, and delivers the list. One that can't be
// read, perhaps made to harm, or that this device has no room for, must not keep the others away.
Chain fetchBooks(TellReview tell, std::string booksClass, Json books) {
  for (auto& entry : books) {
    if (entry["status"] != "Initialized") continue;
    const ReviewedBook book(entry);
    Arrivals arrivals;
    const Path archive = arrivals / "book.zip";
    const bool isFromAuthor = entry["reviewstatus"] == "EdDld";
    const std::string address = textAt(entry, "bookXml");
    const bool isOurs = !book.folder.empty() && (!isFromAuthor || isUploaded(address));
    bool isThere = false, isAnswered = true, isKept = true;  // kept: this device had room for it
    for (int tries = 0; isOurs && tries < 4 && !isThere; ++tries) {
      bool isFetched = false;
      if (isFromAuthor) {
        HttpAnswer answer = co_await fetched(address, archive);
        isFetched = answer.ok();
        isKept = answer.error != fileNotWritten;
        isAnswered = !isKept || (answer.error.empty() && answer.status < 500);
      } else {
        std::string status = co_await fromReviewStorage(book.archive, archive);
        isFetched = s3::succeeded(status);
        isKept = status != fileNotWritten;
        isAnswered = !isKept || isFetched || status == "404";
      }
      if (isFetched) isThere = co_await unpacked(archive, arrivals / "book", projectLimits);
    }
    if (!isAnswered) co_return tell({News::sync, News::fetch, "", entry});
    // Submitted archives are called "<number>-<name>.zip" and hold <name>.xml.
    const std::string name = book.folder.substr(book.folder.find('-') + 1);
    if (!isThere || !takeProject(arrivals / "book", {name, book.folder},
                                 documents / ("Review/" + book.folder), book.folder)) {
      entry["status"] = isKept ? unreadable : unkept;
      continue;
    }
    entry["status"] = "Downloaded";
    Reply moved = co_await updateObject(booksClass, textAt(entry, "objectId"), newStateOf(entry));
    entry["status"] = !moved.failed()                       ? "Downloaded_UpdatedObjectSuccessful"
                      : moved.error == "Resource Not Found" ? unreadable  // or its record has no room left
                                                            : "Downloaded_UpdatedObjectFailed";
  }

  int errors = 0;
  Ms answered = now();  // an answer that never comes takes half a minute each time
  for (auto& entry : books) {
    while (entry["status"] == "Downloaded_UpdatedObjectFailed") {
      Reply moved = co_await updateObject(booksClass, textAt(entry, "objectId"), newStateOf(entry));
      if (!moved.failed()) {
        entry["status"] = "Downloaded_UpdatedObjectSuccessful";
        answered = now();
      } else if (moved.refused || errors++ > 50 || now() - answered > 2min) {
        co_return tell({News::sync, News::update});
      }
    }
  }
  auto leaveOut = [&](const std::string& status) {
    return std::erase_if(books.get_ref<Json::array_t&>(),
                         [&](auto& entry) { return entry["status"] == status; });
  };
  const auto damaged = leaveOut(unreadable), tooMany = leaveOut(unkept);
  tell({News::sync, News::done, "", books});
  if (damaged > 0)
    toast->show("ERROR - Books that can't be opened were left out: " + std::to_string(damaged), 5000ms);
  if (tooMany > 0) toast->show("Not all books could be saved. " + makeRoom(), 5000ms);
}

Chain syncAsEditor(TellReview tell, std::string editor, std::string booksClass) {
  Reply taken = co_await query(booksClass, with("editor", editor, "reviewstatus", with("$ne", "Done")));
  if (taken.failed()) co_return tell({News::sync, News::list, taken.error});
  Reply uploaded = co_await query(booksClass, with("status", "Uploaded"));
  if (uploaded.failed()) co_return tell({News::sync, News::list, uploaded.error});

  Json books = Json::array();
  for (auto& book : taken.result)
    if (textAt(book, "status") != "Uploaded")  // else its author has sent it again
      books.push_back(entryOf(book, textAt(book, "reviewstatus") == "RevwrDone" ? "EdProc" : ""));
  for (auto& book : uploaded.result) {
    books.push_back(entryOf(book, "EdDld"));
    books.back()["editor"] = editor;
    books.back().erase("reviewer");
  }
  fetchBooks(tell, booksClass, books);
}

Chain syncAsReviewer(TellReview tell, std::string reviewer, std::string booksClass) {
  Reply fetchedBefore = co_await query(booksClass, with("reviewer", reviewer, "reviewstatus", "RevwrDld"));
  if (fetchedBefore.failed()) co_return tell({News::sync, News::list, fetchedBefore.error});
  Reply assigned = co_await query(booksClass, with("reviewer", reviewer, "reviewstatus", "Assgn2Revwr"));
  if (assigned.failed()) co_return tell({News::sync, News::list, assigned.error});

  Json books = Json::array();
  for (auto& book : fetchedBefore.result) books.push_back(entryOf(book));
  for (auto& book : assigned.result) books.push_back(entryOf(book, "RevwrDld"));
  fetchBooks(tell, booksClass, books);
}

// ---- Handing on ----

std::string handOver(const Json& submitted) {
  const ReviewedBook book(submitted);
  return s3::uploadFile(reviewStorage(), reviewFolder, book.archive, documents / book.archive);
}

Chain listReviewers(TellReview tell) {
  Reply reviewers = co_await run("getusers", with("reviewrole", "Reviewer"));
  if (reviewers.first().is_null()) co_return tell({News::reviewers, News::list, reviewers.error});
  tell({News::reviewers, News::done, "", reviewers.result});
}

Chain assign(TellReview tell, std::string booksClass, std::string objectId, std::string reviewer) {
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::assignment, News::book, book.error});
  if (!isWithEditor(book.result)) co_return tell({News::assignment, News::state, "", book.result});
  const std::string status = handOver(book.result);
  if (!s3::succeeded(status)) co_return tell({News::assignment, News::upload, status});
  Reply moved = co_await updateObject(
      booksClass, objectId,
      with("reviewstatus", "Assgn2Revwr", "reviewer", reviewer, "updatedAt", clockTime()));
  if (moved.failed()) co_return tell({News::assignment, News::update, moved.error});
  tell({News::assignment, News::done, "", objectId});
}

Chain judge(TellReview tell, std::string booksClass, std::string objectId, Json verdict) {
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::verdict, News::book, book.error});
  if (textAt(book.result, "reviewstatus") != "RevwrDld")
    co_return tell({News::verdict, News::state, "", book.result});
  const std::string status = handOver(book.result);
  if (!s3::succeeded(status)) co_return tell({News::verdict, News::upload, status});
  Reply moved = co_await updateObject(booksClass, objectId, verdict);
  if (moved.failed()) co_return tell({News::verdict, News::update, moved.error});
  tell({News::verdict, News::done, "", objectId});
}

Chain reject(TellReview tell, std::string booksClass, std::string objectId, std::string letter) {
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::rejection, News::book, book.error});
  if (!isWithEditor(book.result)) co_return tell({News::rejection, News::state, "", book.result});
  Reply moved = co_await updateObject(
      booksClass, objectId,
      with("status", "Rejected", "reviewstatus", "Done", "comments", letter, "updatedAt", clockTime()));
  if (moved.failed()) co_return tell({News::rejection, News::update, moved.error});
  tell({News::rejection, News::done, "", objectId});
}

// The archive is the sign that the book was opened and saved.
Chain packBook(TellReview tell, std::string folder) {
  if (!isPathPart(folder)) co_return tell({News::packing, News::pack});
  // The icon for the store stands beside the author's pictures.
  auto belongs = [icon = folder + "-ic.jpg"](const std::string& file) {
    return file.find(".xml") != file.npos || (hasPictureName(file) && file != icon);
  };
  Awaited<bool> packing =
      packProject(documents / ("Review/" + folder), documents / (folder + ".zip"), belongs);
  const bool isWhole = co_await packing;
  tell({News::packing, isWhole ? News::done : News::pack});
}

}  // namespace

void CloudClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::sync, News::notEditor});
  syncAsEditor(tell, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::sync, News::notReviewer});
  syncAsReviewer(tell, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::reviewers, News::notEditor});
  listReviewers(tell);
}

void CloudClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                     const std::string& objectId,
                                                     const std::string& reviewer) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::assignment, News::notEditor});
  assign(tell, booksClass, objectId, reviewer);
}

void CloudClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                               const std::string& objectId, const std::string& letter) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::rejection, News::notEditor});
  reject(tell, booksClass, objectId, letter);
}

void CloudClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                 const std::string& objectId, const std::string& verdict,
                                                 const std::string& comments,
                                                 const std::string& reviewcomments) {
  const TellReview tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::verdict, News::notReviewer});
  if ((verdict != "Approved" && verdict != "Rejected") || comments.empty())
    return tell({News::verdict, News::input});
  Json review = with("reviewstatus", "RevwrDone", "revwrbookstatus", verdict, "revwrbookcomments", comments,
                     "updatedAt", clockTime());
  if (!reviewcomments.empty()) review["reviewcomments"] = reviewcomments;
  judge(tell, booksClass, objectId, review);
}

void CloudClient::createZipFile(const std::string& folder) {
  packBook(inside_->generation.tellReview, folder);
}

}  // namespace app
