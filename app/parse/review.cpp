// The review of submitted books. README.md describes the states of a book (`reviewstatus`): who has it, and
// where it is stored.
#include <set>

#include "app/parse/copies.h"
#include "app/parse/parts.h"

namespace app {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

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
  archive = getLastPart(address.substr(0, address.find_first_of("?#")), '/');  // without query and fragment
  if (archive.ends_with(".zip")) folder = archive.substr(0, archive.size() - 4);
  if (!isPathPart(folder)) archive = folder = "";
}

bool ReviewedBook::hasLocalCopy() const {  // a full disk may have left an empty folder
  return !folder.empty() && !listFolder(documents / ("Review/" + folder)).empty();
}

// The result has a field `status`. For an entry that is ready, this is the book's `reviewstatus`. For any
// other entry, it is the state on this device. The book's record in the services also has a `status`, but
// with another meaning.
Json ReviewEntry::toJson() const {
  static const std::map<State, const char*> texts{{waiting, "Initialized"},
                                                  {outdated, "Old"},
                                                  {moved, "Downloaded_UpdatedObjectSuccessful"},
                                                  {notMoved, "Downloaded_UpdatedObjectFailed"},
                                                  {unreadable, "Unreadable"},
                                                  {notSaved, "Unkept"},
                                                  {takenByOthers, "Taken"}};
  Json entry = book;
  entry["status"] = state == ready ? textAt(book, "reviewstatus") : texts.at(state);
  return entry;
}

Json ReviewList::toJson() const {
  Json entries = Json::array();
  for (auto& entry : books) entries.push_back(entry.toJson());
  return entries;
}

namespace {

const std::string reviewFolder = "VYP/Review/";
s3::Bucket reviewStorage() {
  return {setting("reviewBucket"), setting("storageHost"), backend::sessionToken()};
}

// Looks up the version of a book's archive in the review storage.
Task<s3::Result> lookUpArchive(const Json& submitted) {
  return lookUpInStorage(reviewStorage(), reviewFolder, ReviewedBook(submitted).archive);
}
bool isStorageError(const s3::Result& lookup) { return !lookup.succeeded() && !lookup.isMissing(); }
std::string etagIn(const s3::Result& lookup) { return lookup.isMissing() ? "" : lookup.etag; }

const std::string receivedLetter =
    "Dear Author,/nThank you for submitting your book. We are currently reviewing your book. We will get "
    "back to you shortly./nRegards,/nJubra N Grow Team";

// ---- Downloading books ----

// Whether the author has just submitted the book, for the first time or again. If so, previous editors and
// reviewers don't have it any more.
bool isNewlySubmitted(const Json& book) { return textAt(book, "status") == "Uploaded"; }

// Returns a book's entry for the user's list. Without `next`, the user has the book already. With `next`, the
// book waits for the user: it has to be downloaded, and then moved to this state.
ReviewEntry listEntry(const Json& submitted, const std::string& next = "") {
  Json book = Json::object();
  for (auto field : {"objectId", "title", "username", "bookXml", "editor", "reviewer", "revwrbookstatus",
                     "revwrbookcomments", "reviewcomments"})
    if (!textAt(submitted, field).empty()) book[field] = submitted[field];
  book["updatedAt"] = valueAt(submitted, "updatedAt");
  book["reviewstatus"] = next.empty() ? textAt(submitted, "reviewstatus") : next;
  return {book, next.empty() ? ReviewEntry::ready : ReviewEntry::waiting};
}

// The fields of a reviewer's verdict, before a reviewer has read the book.
Json noVerdict() { return with("revwrbookstatus", "", "revwrbookcomments", "", "reviewcomments", ""); }

// Returns the changes that move the record of a listed book to its next state.
Json newStateOf(const Json& book) {
  Json changes = with("reviewstatus", book["reviewstatus"], "updatedAt", unixTime());
  changes["bookXml"] = book["bookXml"];
  if (book["reviewstatus"] != "EdDld") return changes;
  changes["status"] = "Reviewing";
  changes["comments"] = receivedLetter;
  changes["editor"] = book["editor"];
  changes["reviewer"] = "";
  changes.update(noVerdict());
  return changes;
}

// Changes a book's record. `changes` contains `bookXml`, the URL of the author's upload from which this
// device's copy was made. If the author has uploaded another version since, the services refuse the change.
// Older services don't allow reviewers to send this field, so the second attempt omits it.
ReplyTask updateRecord(std::string booksClass, std::string objectId, Json changes) {
  Reply reply = co_await updateObject(booksClass, objectId, changes);
  if (reply.error == "You are not allowed to do this.") {
    changes.erase("bookXml");
    reply = co_await updateObject(booksClass, objectId, changes);
  }
  co_return reply;
}

// Whether a book's URL leads to the services. Its author could have sent a URL with any other host. A URL
// with ":///" can't be requested, and the error would look like a timeout.
bool isServiceUrl(const std::string& address) {
  if (address.find(":///") != address.npos) return false;
  return address.starts_with("https://" + setting("applicationId") + "/") ||
         address.starts_with(setting("webAddress") + "/");
}

enum class DownloadResult { complete, unreadable, writeFailed, noAnswer };

// Makes one attempt to download a book's archive: the author's upload, or the version in the review storage.
Task<DownloadResult> downloadArchive(ReviewListener listener, ReviewEntry entry, Path archive) {
  DownloadResult result = DownloadResult::complete;
  if (entry.isFromAuthor) {
    listener.note({Operation::sync, Progress::askingServer, "", entry.book});
    HttpResponse answer = co_await httpDownload(textAt(entry.book, "bookXml"), archive);
    const bool isRefused = answer.error.empty() && answer.status < 500;
    if (!answer.ok())
      result = answer.error == fileNotWritten ? DownloadResult::writeFailed
               : isRefused                    ? DownloadResult::unreadable
                                              : DownloadResult::noAnswer;
  } else {
    listener.note({Operation::sync, Progress::askingStorage, "", entry.book});
    const s3::Result download = co_await downloadFromStorage(reviewStorage(), reviewFolder,
                                                             ReviewedBook(entry.book).archive, archive);
    if (!download.succeeded())
      result = download.isWriteFailure() ? DownloadResult::writeFailed
               : download.isMissing()    ? DownloadResult::unreadable
                                         : DownloadResult::noAnswer;
    listener.note({Operation::sync, Progress::storageAnswered, download.error, entry.book});
  }
  listener.note(
      {Operation::sync, Progress::fetched, result == DownloadResult::complete ? "" : "failed", entry.book});
  co_return result;
}

// Downloads a book, with up to four attempts, and unpacks it. Doesn't retry if the archive can't be read or
// a file can't be written.
Task<DownloadResult> downloadBook(ReviewListener listener, ReviewEntry entry, Path archive,
                                  Path unpackedBook) {
  DownloadResult result = DownloadResult::noAnswer;
  for (int tries = 0; tries < 4 && result == DownloadResult::noAnswer; ++tries) {
    result = co_await downloadArchive(listener, entry, archive);
    if (result == DownloadResult::complete) {
      listener.note({Operation::sync, Progress::unpacking, "", entry.book});
      const UnzipError error = co_await unpackArchive(archive, unpackedBook, projectLimits);
      if (!error) break;
      listener.note({Operation::sync, Progress::notUnpacked});
      result = error == writeFailed ? DownloadResult::writeFailed : DownloadResult::unreadable;
    }
    const bool isLast = tries == 3 || result != DownloadResult::noAnswer;
    listener.note({Operation::sync, isLast ? Progress::fetchingNoMore : Progress::fetchingAgain, "", tries});
  }
  co_return result;
}

// Returns the state of a downloaded book after the request to move it to its next state.
ReviewEntry::State stateAfter(const Reply& reply) {
  if (!reply.failed()) return ReviewEntry::moved;
  if (reply.conflict()) return ReviewEntry::takenByOthers;
  return reply.error == "Resource Not Found"
             ? ReviewEntry::unreadable  // the record is gone, or has reached its maximum size
             : ReviewEntry::notMoved;
}

// If the user has unsent corrections in a book that the list doesn't show any more, the corrected copy
// becomes a book of the user's own.
void keepCorrections(ReviewList& list) {
  std::set<std::string> shown;
  for (auto& entry : list.books) shown.insert(textAt(entry.book, "objectId"));
  for (auto& note : listFolder(documents / "ReviewVersions")) {
    const std::string id = note.substr(0, note.rfind('.'));
    if (shown.contains(id)) continue;
    ReviewCopy copy(with("objectId", id));
    const auto title = copy.belongsTo(list) ? copy.release() : std::nullopt;
    if (title) list.savedCorrections.push_back(*title);
  }
}

// Reports the corrections that became books of the user's own. Has to be the last message of a sync, since
// only the newest message stays visible.
void reportSavedCorrections(ReviewListener listener, ReviewList& remaining) {
  std::string titles;
  for (auto& title : std::exchange(remaining.savedCorrections, {}))
    titles += (titles.empty() ? "\"" : ", \"") + title + "\"";
  if (!titles.empty())
    listener.note({Operation::sync, Progress::savedCorrections, "", with("title", titles)});
}

void deliverList(ReviewListener listener, ReviewList& remaining, ReviewList list) {
  auto leaveOut = [&](ReviewEntry::State state) {
    return std::erase_if(list.books, [=](auto& entry) { return entry.state == state; });
  };
  leaveOut(ReviewEntry::takenByOthers);
  const auto damaged = leaveOut(ReviewEntry::unreadable), tooMany = leaveOut(ReviewEntry::notSaved);
  keepCorrections(list);
  remaining = list;
  listener.end({Operation::sync, Result::done, "", list.toJson()});
  if (damaged > 0) listener.note({Operation::sync, Progress::damaged, "", damaged});
  if (tooMany > 0) listener.note({Operation::sync, Progress::tooMany});
  reportSavedCorrections(listener, remaining);
}

// Ends a sync when the services don't answer, or refuse. `ReviewModedownloadFileNext` can continue with the
// `remaining` books; another sync starts from the beginning.
void abortSync(ReviewListener listener, ReviewList& remaining, const ReviewList& list, const Result& why) {
  remaining = list;
  listener.end(why);
  reportSavedCorrections(listener, remaining);
}

// Repeats the failed requests to move books to their next state on the service, and delivers the list.
DetachedTask moveBooks(ReviewListener listener, ReviewList& remaining, ReviewList list) {
  int errors = 0;
  // The retries end after about 50 errors. If the requests time out, that would take 25 minutes. So the
  // retries also end after two minutes without success.
  Ms lastAnswer = now();
  for (auto& entry : list.books) {
    while (entry.state == ReviewEntry::notMoved) {
      Reply reply =
          co_await updateRecord(list.booksClass, textAt(entry.book, "objectId"), newStateOf(entry.book));
      entry.state = stateAfter(reply);
      if (entry.state != ReviewEntry::notMoved) {
        lastAnswer = now();
        continue;
      }
      listener.note({Operation::sync, Progress::notMoved});
      if (reply.refused || errors > 50 || now() - lastAnswer > 2min) {
        listener.note({Operation::sync, Progress::movingNoMore});
        co_return abortSync(listener, remaining, list, Result{Operation::sync, Result::notUpdated});
      }
      listener.note({Operation::sync, Progress::movingAgain, "", errors++});
    }
  }
  deliverList(listener, remaining, list);
}

// Replaces this device's copy by the downloaded book. If that fails, returns false, and the list omits the
// book.
bool storeDownloadedBook(ReviewListener listener, ReviewList& list, ReviewEntry& entry, DownloadResult result,
                         const TemporaryFolder& scratch) {
  auto taken = ReviewCopy::notTaken;
  if (result == DownloadResult::complete) {
    const std::string version = entry.isFromAuthor ? "" : etagOf(scratch / "book.zip");
    taken = ReviewCopy(entry.book).replaceWith(scratch / "book", version, list);
  }
  if (taken == ReviewCopy::notTaken)
    entry.state = result == DownloadResult::unreadable ? ReviewEntry::unreadable : ReviewEntry::notSaved;
  if (taken == ReviewCopy::takenBesideCorrections)
    list.savedCorrections.push_back(textAt(entry.book, "title"));
  if (taken == ReviewCopy::takenWithBothLetters)
    listener.note({Operation::sync, Progress::bothLetters, "", entry.book});
  return taken != ReviewCopy::notTaken;
}

// Downloads the waiting and outdated books of the list, one after another, and moves the waiting ones to
// their next state on the service.
DetachedTask fetchBooks(ReviewListener listener, ReviewList& remaining, ReviewList list) {
  listener.note({Operation::sync, Progress::fetching});
  bool storageAnswers = true;
  for (auto& entry : list.books) {
    const bool isWaiting = entry.state == ReviewEntry::waiting;
    if (!isWaiting && entry.state != ReviewEntry::outdated) continue;
    const bool isNamed = !ReviewedBook(entry.book).folder.empty();
    if (isNamed && entry.book["reviewstatus"] == "EdDld") {
      // This book hasn't reached a reviewer yet, so normally only the author's upload exists. But if an
      // editor's attempt to assign the book to a reviewer was interrupted, the review storage may already
      // have the editor's corrected version.
      s3::Result lookup;
      if (storageAnswers) lookup = co_await lookUpArchive(entry.book);
      storageAnswers = storageAnswers && !isStorageError(lookup);
      entry.isFromAuthor = !storageAnswers || lookup.isMissing();
    }
    TemporaryFolder scratch;
    DownloadResult result = DownloadResult::unreadable;
    if (isNamed && (!entry.isFromAuthor || isServiceUrl(textAt(entry.book, "bookXml"))))
      result = co_await downloadBook(listener, entry, scratch / "book.zip", scratch / "book");
    if (result == DownloadResult::noAnswer)
      co_return abortSync(listener, remaining, list,
                          Result{Operation::sync, Result::notFetched, "", entry.book});
    if (!storeDownloadedBook(listener, list, entry, result, scratch)) continue;
    entry.state = ReviewEntry::ready;
    if (!isWaiting) continue;
    Reply reply =
        co_await updateRecord(list.booksClass, textAt(entry.book, "objectId"), newStateOf(entry.book));
    entry.state = stateAfter(reply);
    listener.note({Operation::sync, Progress::moved, reply.error, entry.book});
  }
  moveBooks(listener, remaining, list);
}

// Adds the entries that `entryFor` returns for the books of a query. Returns false if the query has failed.
bool addEntries(ReviewListener listener, const Reply& reply, Progress::Step found, Progress::Step none,
                ReviewList& list, std::function<std::optional<ReviewEntry>(const Json&)> entryFor) {
  ReviewList added;
  std::set<std::string> ids;
  if (!reply.failed())
    for (auto& book : reply.result)
      if (auto entry = entryFor(book)) {
        added.books.push_back(*entry);
        ids.insert(textAt(book, "objectId"));
      }
  listener.note(
      {Operation::sync, added.books.empty() && !reply.failed() ? none : found, reply.error, added.toJson()});
  if (reply.failed()) listener.end({Operation::sync, Result::noList, reply.error});
  // If a book has changed its state since an earlier query, both queries return the book. Then the older
  // entry is removed.
  std::erase_if(list.books, [&](auto& entry) { return ids.contains(textAt(entry.book, "objectId")); });
  list.books.insert(list.books.end(), added.books.begin(), added.books.end());
  return !reply.failed();
}

// Returns the books of the list. Marks a book as outdated if its newest version isn't on this device. If it
// is this user's turn to check the book, unsent corrections by another user also make the copy outdated.
Task<std::vector<ReviewEntry>> markOutdated(ReviewList list) {
  bool storageAnswers = true;  // after a timeout, the storage isn't asked about the next books
  for (auto& [book, state, isFromAuthor] : list.books) {
    if (state == ReviewEntry::waiting) continue;
    s3::Result lookup;
    if (storageAnswers) lookup = co_await lookUpArchive(book);
    storageAnswers = storageAnswers && !isStorageError(lookup);
    ReviewCopy copy(book);
    if (storageAnswers) copy.confirmStoredUpload(etagIn(lookup));
    const bool isNewest = storageAnswers ? copy.isNewest(etagIn(lookup)) : ReviewedBook(book).hasLocalCopy(),
               isWithUser = isWithEditor(book) || textAt(book, "reviewer") == list.user;
    if (!isNewest || (isWithUser && !copy.assignTo(list))) state = ReviewEntry::outdated;
  }
  co_await yieldToMainLoop();  // the result is asynchronous, even if no request was sent
  co_return list.books;
}

DetachedTask syncAsEditor(ReviewListener listener, ReviewList& remaining, std::string editor,
                          std::string booksClass, Json placeholders) {
  auto ownEntry = [placeholders](const Json& book) -> std::optional<ReviewEntry> {
    if (isNewlySubmitted(book)) return std::nullopt;
    const bool isBack = textAt(book, "reviewstatus") == "RevwrDone";
    ReviewEntry entry = listEntry(book, isBack ? "EdProc" : "");
    if (isBack) entry.book.insert(placeholders.begin(), placeholders.end());  // keeps existing values
    return entry;
  };
  auto newEntry = [editor](const Json& book) -> std::optional<ReviewEntry> {
    ReviewEntry entry = listEntry(book, "EdDld");
    entry.book.update(noVerdict());  // the old verdict is about the previous version
    entry.book.update(with("editor", editor, "reviewer", ""));
    return entry;
  };
  ReviewList list{editor, booksClass};
  Reply currentBooks =
      co_await queryAll(booksClass, with("editor", editor, "reviewstatus", with("$ne", "Done")));
  if (!addEntries(listener, currentBooks, Progress::ownBooks, Progress::noOwnBooks, list, ownEntry))
    co_return;
  list.books = co_await markOutdated(list);
  Reply uploaded = co_await queryAll(booksClass, with("status", "Uploaded"));
  if (!addEntries(listener, uploaded, Progress::newBooks, Progress::noNewBooks, list, newEntry)) co_return;
  fetchBooks(listener, remaining, list);
}

DetachedTask syncAsReviewer(ReviewListener listener, ReviewList& remaining, std::string reviewer,
                            std::string booksClass) {
  ReviewList list{reviewer, booksClass};
  auto entryIn = [ownList = list](const std::string& next) {
    return [=](const Json& book) -> std::optional<ReviewEntry> {
      if (!isNewlySubmitted(book)) return listEntry(book, next);
      // The author has submitted this book again, so the list omits it. `keepCorrections` will save the
      // reviewer's corrections, but only from copies that belong to the reviewer. Older apps didn't store
      // whose copy it is, so the copy is assigned to the reviewer first.
      (void)ReviewCopy(book).assignTo(ownList);
      return std::nullopt;
    };
  };
  Reply currentBooks = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "RevwrDld"));
  if (!addEntries(listener, currentBooks, Progress::takenBooks, Progress::takenBooks, list, entryIn("")))
    co_return;
  list.books = co_await markOutdated(list);
  Reply assigned = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "Assgn2Revwr"));
  if (!addEntries(listener, assigned, Progress::assignedBooks, Progress::assignedBooks, list,
                  entryIn("RevwrDld")))
    co_return;
  fetchBooks(listener, remaining, list);
}

// ---- Passing books on ----

DetachedTask listReviewers(ReviewListener listener) {
  Reply reviewers = co_await run("getusers", with("reviewrole", "Reviewer"));
  if (reviewers.first().is_null())
    co_return listener.end({Operation::reviewers, Result::noList, reviewers.error});
  listener.end({Operation::reviewers, Result::done, "", reviewers.result});
}

// Returns whether the record has all values in `changes`, except for `updatedAt`. If it has them before they
// are sent, an earlier attempt has succeeded, and only its reply was lost. The next user may have moved the
// book to one of the `laterStates` since, which is accepted, too.
bool hasValues(const Json& submitted, const Json& changes, const std::set<std::string>& laterStates = {}) {
  return std::ranges::all_of(changes.items(), [&](auto& change) {
    const bool isLater =
        change.key() == "reviewstatus" && laterStates.contains(textAt(submitted, "reviewstatus"));
    return change.key() == "updatedAt" || isLater || submitted.value(change.key(), Json()) == change.value();
  });
}

// The parameters for passing a book to its next user.
struct HandOver {
  Operation operation;
  std::string booksClass, objectId;
  Json changes;                         // to the book's record
  std::set<std::string> allowedStates;  // before the change
  std::set<std::string> laterStates;    // to which the next user may have moved the book since
  Json required = Json::object();       // fields that the record has as long as this user has the book
  // More changes, which reset the fields that the next user fills in. `passOn` doesn't compare these fields
  // to find out whether an earlier attempt has succeeded: the next user may have filled them in since.
  Json resetFields = Json::object();
};

// Uploads this device's copy of a book, and changes its record. `packs`: also packs the copy. Otherwise the
// screen has packed it before.
DetachedTask passOn(ReviewListener listener, bool packs, HandOver handOver) {
  auto end = [listener, operation = handOver.operation](Result::Code code, const std::string& error,
                                                        const Json& with = {}) {
    listener.end({operation, code, error, with});
  };
  Reply submitted = co_await getObject(handOver.booksClass, handOver.objectId);
  if (submitted.failed()) co_return end(Result::noBook, submitted.error);
  const Json& book = submitted.result;
  handOver.changes["bookXml"] = textAt(book, "bookXml");
  const std::string state = textAt(book, isNewlySubmitted(book) ? "status" : "reviewstatus");
  const bool wasPassedOn = !isNewlySubmitted(book) && hasValues(book, handOver.changes, handOver.laterStates),
             isWithUser = handOver.allowedStates.contains(state);
  if (!hasValues(book, handOver.required) || !(isWithUser || wasPassedOn))
    co_return end(Result::wrongState, "", book);

  const s3::Result lookup = co_await lookUpArchive(book);
  if (isStorageError(lookup)) co_return end(Result::notUploaded, lookup.error);
  ReviewCopy copy(book);
  copy.confirmStoredUpload(etagIn(lookup));
  const bool isNewest = copy.isNewest(etagIn(lookup));
  if (wasPassedOn && !copy.hasUnsentCorrections()) co_return end(Result::done, "", handOver.objectId);
  // The next user already has the book, but without the corrections that this user hasn't sent.
  if (handOver.laterStates.contains(state)) co_return end(Result::wrongState, "", book);
  if (!isNewest) co_return end(Result::outdated, "", book);

  if (packs) {
    const bool isPacked = co_await packReviewedBook(ReviewedBook(book).folder);
    listener.note({Operation::packing, isPacked ? Progress::packed : Progress::notPacked});
  }
  listener.note({handOver.operation, Progress::uploading, "", book});
  const Path archive = documents / ReviewedBook(book).archive;
  const std::string version = etagOf(archive);
  if (!copy.recordUpload(version)) co_return end(Result::notPacked, "");
  const s3::Result upload =
      co_await uploadToStorage(reviewStorage(), reviewFolder, archive.name, archive, ifUnchanged(lookup));
  if (upload.isConflict()) co_return end(Result::outdated, "", book);
  if (!upload.succeeded())
    co_return end(Result::notUploaded, upload.error, with("quotaMessage", upload.quotaMessage));
  copy.confirmUpload(version);
  listener.note({handOver.operation, Progress::uploaded, "", book});

  handOver.changes.update(handOver.resetFields);
  Reply moved = co_await updateRecord(handOver.booksClass, handOver.objectId, handOver.changes);
  if (moved.failed()) co_return end(moved.conflict() ? Result::conflict : Result::notUpdated, moved.error);
  end(Result::done, "", handOver.objectId);
}

DetachedTask reject(ReviewListener listener, std::string booksClass, std::string objectId,
                    std::string letter) {
  auto end = [listener](Result::Code code, const std::string& error, const Json& with) {
    listener.end({Operation::rejection, code, error, with});
  };
  Json changes =
      with("status", "Rejected", "reviewstatus", "Done", "comments", letter, "updatedAt", unixTime());
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return end(Result::noBook, submitted.error, {});
  const Json& book = submitted.result;
  changes["bookXml"] = textAt(book, "bookXml");
  if (!hasValues(book, changes)) {
    // The book may have been rejected already, with another letter.
    const bool isRejected = hasValues(book, only(changes, {"status", "reviewstatus"}));
    if (!isWithEditor(book) && !isRejected) co_return end(Result::wrongState, "", book);
    const Result check = co_await checkNewestVersion(Operation::rejection, book);
    if (check.code != Result::done) co_return listener.end(check);
    Reply published = co_await findInStore("BooksPublished", book);
    if (published.failed()) co_return end(Result::noBook, published.error, {});
    if (isInStore(published.first())) co_return end(Result::alreadyInStore, "", book);
    Reply moved = co_await updateObject(booksClass, objectId, changes);
    if (moved.failed())
      co_return end(moved.conflict() ? Result::conflict : Result::notUpdated, moved.error, objectId);
  }
  ReviewCopy(book).markFinished();
  end(Result::done, "", objectId);
}

DetachedTask packBook(ReviewListener listener, std::string folder) {
  const bool isPacked = co_await packReviewedBook(folder);
  listener.end({Operation::packing, isPacked ? Result::done : Result::notPacked});
}

}  // namespace

Task<Result> checkNewestVersion(Operation operation, Json submitted) {
  const s3::Result lookup = co_await lookUpArchive(submitted);
  if (isStorageError(lookup)) co_return Result{operation, Result::noBook, lookup.error};
  const bool isNewest = ReviewCopy(submitted).isNewest(etagIn(lookup));
  co_return Result{operation, isNewest ? Result::done : Result::outdated, "", submitted};
}

Task<bool> packReviewedBook(const std::string& folder) {
  if (!isPathPart(folder)) return Task<bool>([](auto done) { post([=] { done(false); }); });
  // The icon for the store is in the same folder, but doesn't belong to the book.
  auto belongs = [icon = folder + "-ic.jpg"](const std::string& file) {
    return file.find(".xml") != file.npos || (hasPictureName(file) && file != icon);
  };
  return packProject(documents / ("Review/" + folder), documents / (folder + ".zip"), belongs);
}

void CloudClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({Operation::sync, Result::notEditor});
  implementation_->lastReviewList = {};
  syncAsEditor(listener, implementation_->lastReviewList, textAt(session, "username"), booksClass,
               implementation_->generation.reviewPlaceholders);
}

void CloudClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Reviewer")) return listener.end({Operation::sync, Result::notReviewer});
  implementation_->lastReviewList = {};
  syncAsReviewer(listener, implementation_->lastReviewList, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({Operation::reviewers, Result::notEditor});
  listReviewers(listener);
}

void CloudClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                     const std::string& objectId,
                                                     const std::string& reviewer) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({Operation::assignment, Result::notEditor});
  passOn(listener, implementation_->generation.packsReviewedBooks,
         {.operation = Operation::assignment,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = with("reviewstatus", "Assgn2Revwr", "reviewer", reviewer, "updatedAt", unixTime()),
          // "Uploaded" means that the author has submitted the book again. Then the result is `outdated`,
          // whose message asks the editor to sync.
          .allowedStates = {"EdDld", "EdProc", "Uploaded"},
          .laterStates = {"RevwrDld", "RevwrDone"},
          .resetFields = noVerdict()});
}

void CloudClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                               const std::string& objectId, const std::string& letter) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({Operation::rejection, Result::notEditor});
  reject(listener, booksClass, objectId, letter);
}

void CloudClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                 const std::string& objectId, const std::string& verdict,
                                                 const std::string& comments,
                                                 const std::string& reviewcomments) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Reviewer")) return listener.end({Operation::verdict, Result::notReviewer});
  if (verdict.empty()) return listener.end({Operation::verdict, Result::noVerdict});
  if (verdict != "Approved" && verdict != "Rejected")
    return listener.end({Operation::verdict, Result::wrongVerdict});
  if (comments.empty()) return listener.end({Operation::verdict, Result::invalidInput});
  Json review = with("reviewstatus", "RevwrDone", "revwrbookstatus", verdict, "revwrbookcomments", comments,
                     "updatedAt", unixTime());
  if (!reviewcomments.empty()) review["reviewcomments"] = reviewcomments;
  passOn(listener, implementation_->generation.packsReviewedBooks,
         {.operation = Operation::verdict,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = review,
          // "RevwrDone": the reviewer can correct the verdict until the editor syncs.
          .allowedStates = {"RevwrDld", "RevwrDone"},
          .laterStates = {"EdProc", "Done"},
          .required = with("reviewer", textAt(session, "username"))});
}

void CloudClient::ReviewModedownloadFileNext() {
  const ReviewList remaining = std::exchange(implementation_->lastReviewList, {});
  if (!remaining.booksClass.empty())
    fetchBooks(implementation_->generation.reviewListener, implementation_->lastReviewList, remaining);
}

void CloudClient::createZipFile(const std::string& folder) {
  packBook(implementation_->generation.reviewListener, folder);
}

}  // namespace app
