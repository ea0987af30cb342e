// The review of submitted books. README.md describes the states of a book (`reviewstatus`): who has it, and
// where it is stored.
#include <set>

#include "app/parse/copies.h"
#include "app/parse/parts.h"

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
  archive = getLastPart(address.substr(0, address.find_first_of("?#")), '/');  // without query and fragment
  if (archive.size() > 4) folder = archive.substr(0, archive.size() - 4);
  if (!isPathPart(folder)) archive = folder = "";
}

bool ReviewedBook::hasLocalCopy() const {  // a full disk may have left an empty folder
  return !folder.empty() && !listFolder(documents / ("Review/" + folder)).empty();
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

// Values of `status` in an entry of the list: the progress of its download. An entry without a download has
// its `reviewstatus` there. The `status` of the book's record is another field.
const std::string waiting = "Initialized";  // to be downloaded, and then moved to its next `reviewstatus`
const std::string outdated = "Old";         // this device lacks the newest version: only to be downloaded
const std::string moved = "Downloaded_UpdatedObjectSuccessful", notMoved = "Downloaded_UpdatedObjectFailed";
const std::string unreadable = "Unreadable", notSaved = "Unkept", takenByOthers = "Taken";  // omitted

// The author has submitted the book, for the first time or again. Previous editors and reviewers don't have
// it any more.
bool isNewlySubmitted(const Json& book) { return textAt(book, "status") == "Uploaded"; }

// Returns a list entry for a book that the user has, or for one that has to be moved to its `next` state.
Json listEntry(const Json& book, const std::string& next = "") {
  Json entry = Json::object();
  for (auto field : {"objectId", "title", "username", "bookXml", "editor", "reviewer", "revwrbookstatus",
                     "revwrbookcomments", "reviewcomments"})
    if (!textAt(book, field).empty()) entry[field] = book[field];
  entry["updatedAt"] = valueAt(book, "updatedAt");
  entry["reviewstatus"] = next.empty() ? textAt(book, "reviewstatus") : next;
  entry["status"] = next.empty() ? textAt(book, "reviewstatus") : waiting;
  return entry;
}

// The fields of a reviewer's verdict, before a reviewer has read the book.
Json noVerdict() { return with("revwrbookstatus", "", "revwrbookcomments", "", "reviewcomments", ""); }

Json newStateOf(const Json& entry) {
  Json changes = with("reviewstatus", entry["reviewstatus"], "updatedAt", unixTime());
  changes["bookXml"] = entry["bookXml"];
  if (entry["reviewstatus"] != "EdDld") return changes;
  changes["status"] = "Reviewing";
  changes["comments"] = receivedLetter;
  changes["editor"] = entry["editor"];
  changes["reviewer"] = "";
  changes.update(noVerdict());
  return changes;
}

// Changes a book's record. `bookXml` is the precondition: the version that the user has read. Older services
// don't allow reviewers to send it.
ReplyTask updateRecord(std::string booksClass, std::string objectId, Json changes) {
  Reply reply = co_await updateObject(booksClass, objectId, changes);
  if (reply.error == "You are not allowed to do this.") {
    changes.erase("bookXml");
    reply = co_await updateObject(booksClass, objectId, changes);
  }
  co_return reply;
}

// Whether a URL is one that the service returns for uploads. Any other URL could lead the editor's app
// anywhere. A URL with ":///" is never requested, which would look like a timeout.
bool isUploaded(const std::string& address) {
  if (address.find(":///") != address.npos) return false;
  return address.starts_with("https://" + setting("applicationId") + "/") ||
         address.starts_with(setting("webAddress") + "/");
}

bool isFromAuthor(const Json& entry) { return textAt(entry, "from") == "author"; }

enum class DownloadResult { complete, unreadable, noSpace, noAnswer };

// Makes one attempt to download a book's archive: the author's upload, or the version in the review storage.
Task<DownloadResult> downloadArchive(ReviewListener listener, Json entry, Path archive) {
  DownloadResult result = DownloadResult::complete;
  if (isFromAuthor(entry)) {
    listener.note({News::sync, News::askingServer, "", entry});
    HttpResponse answer = co_await httpDownload(textAt(entry, "bookXml"), archive);
    const bool isRefused = answer.error.empty() && answer.status < 500;
    if (!answer.ok())
      result = answer.error == fileNotWritten ? DownloadResult::noSpace
               : isRefused                    ? DownloadResult::unreadable
                                              : DownloadResult::noAnswer;
  } else {
    listener.note({News::sync, News::askingStorage, "", entry});
    const s3::Result download =
        co_await downloadFromStorage(reviewStorage(), reviewFolder, ReviewedBook(entry).archive, archive);
    if (!download.succeeded())
      result = download.isDiskFull()  ? DownloadResult::noSpace
               : download.isMissing() ? DownloadResult::unreadable
                                      : DownloadResult::noAnswer;
    listener.note({News::sync, News::storageAnswered, download.error, entry});
  }
  listener.note({News::sync, News::fetched, result == DownloadResult::complete ? "" : "failed", entry});
  co_return result;
}

// Downloads a book, with up to four attempts, and unpacks it. Doesn't retry if the archive can't be read or
// the disk is full.
Task<DownloadResult> downloadBook(ReviewListener listener, Json entry, Path archive, Path unpackedBook) {
  DownloadResult result = DownloadResult::noAnswer;
  for (int tries = 0; tries < 4 && result == DownloadResult::noAnswer; ++tries) {
    result = co_await downloadArchive(listener, entry, archive);
    if (result == DownloadResult::complete) {
      listener.note({News::sync, News::unpacking, "", entry});
      const UnzipError error = co_await unpackArchive(archive, unpackedBook, projectLimits);
      if (!error) break;
      listener.note({News::sync, News::notUnpacked});
      result = error == diskFull ? DownloadResult::noSpace : DownloadResult::unreadable;
    }
    const bool isLast = tries == 3 || result != DownloadResult::noAnswer;
    listener.note({News::sync, isLast ? News::fetchingNoMore : News::fetchingAgain, "", tries});
  }
  co_return result;
}

// Returns the status of a downloaded book after the request to move it to its next state.
std::string statusAfter(const Reply& reply) {
  if (!reply.failed()) return moved;
  if (reply.conflict()) return takenByOthers;
  return reply.error == "Resource Not Found" ? unreadable  // or its record has reached the maximum size
                                             : notMoved;
}

// Corrections in books that the list doesn't show any more become books of the user's own.
void keepCorrections(BooksToFetch& list) {
  std::set<std::string> shown;
  for (auto& entry : list.books) shown.insert(textAt(entry, "objectId"));
  for (auto& note : listFolder(documents / "ReviewVersions")) {
    const std::string id = note.substr(0, note.rfind('.'));
    if (shown.contains(id)) continue;
    ReviewCopy copy(with("objectId", id));
    const auto title = copy.belongsTo(list) ? copy.release() : std::nullopt;
    if (title) list.savedCorrections.push_back(*title);
  }
}

// Has to be the last message: the user only sees the newest one, and this one tells where the corrections
// are.
void reportKept(ReviewListener listener, BooksToFetch& remaining) {
  std::string titles;
  for (auto& title : std::exchange(remaining.savedCorrections, {}))
    titles += (titles.empty() ? "\"" : ", \"") + title + "\"";
  if (!titles.empty()) listener.note({News::sync, News::savedCorrections, "", with("title", titles)});
}

void deliverList(ReviewListener listener, BooksToFetch& remaining, BooksToFetch list) {
  auto leaveOut = [&](const std::string& status) {
    return std::erase_if(list.books.get_ref<Json::array_t&>(),
                         [&](auto& entry) { return entry["status"] == status; });
  };
  leaveOut(takenByOthers);
  const auto damaged = leaveOut(unreadable), tooMany = leaveOut(notSaved);
  keepCorrections(list);
  remaining = list;
  listener.end({News::sync, News::done, "", list.books});
  if (damaged > 0) listener.note({News::sync, News::damaged, "", damaged});
  if (tooMany > 0) listener.note({News::sync, News::tooMany});
  reportKept(listener, remaining);
}

// Ends a sync when the services don't answer, or refuse. Only an older client continues with the books that
// are left.
void abortSync(ReviewListener listener, BooksToFetch& remaining, const BooksToFetch& list, const News& why) {
  remaining = list;
  listener.end(why);
  reportKept(listener, remaining);
}

// Retries to move books to their next state on the service, and delivers the list.
DetachedTask moveBooks(ReviewListener listener, BooksToFetch& remaining, BooksToFetch list) {
  int errors = 0;
  Ms lastAnswer = now();  // also limits the time, since each timeout takes half a minute
  for (auto& entry : list.books) {
    while (entry["status"] == notMoved) {
      Reply reply = co_await updateRecord(list.booksClass, textAt(entry, "objectId"), newStateOf(entry));
      entry["status"] = statusAfter(reply);
      if (entry["status"] != notMoved) {
        lastAnswer = now();
        continue;
      }
      listener.note({News::sync, News::notMoved});
      if (reply.refused || errors > 50 || now() - lastAnswer > 2min) {
        listener.note({News::sync, News::movingNoMore});
        co_return abortSync(listener, remaining, list, News{News::sync, News::update});
      }
      listener.note({News::sync, News::movingAgain, "", errors++});
    }
  }
  deliverList(listener, remaining, list);
}

// Replaces this device's copy by the downloaded book. If that fails, returns false, and the list omits the
// book.
bool storeDownloadedBook(ReviewListener listener, BooksToFetch& list, Json& entry, DownloadResult result,
                         const TemporaryFolder& scratch) {
  auto taken = ReviewCopy::notTaken;
  if (result == DownloadResult::complete) {
    const std::string version = isFromAuthor(entry) ? "" : etagOf(scratch / "book.zip");
    taken = ReviewCopy(entry).replaceWith(scratch / "book", version, list);
  }
  if (taken == ReviewCopy::notTaken)
    entry["status"] = result == DownloadResult::unreadable ? unreadable : notSaved;
  if (taken == ReviewCopy::takenBesideCorrections) list.savedCorrections.push_back(textAt(entry, "title"));
  if (taken == ReviewCopy::takenWithBothLetters) listener.note({News::sync, News::bothLetters, "", entry});
  return taken != ReviewCopy::notTaken;
}

// Downloads the waiting and outdated books of the list, one after another, and moves the waiting ones to
// their next state on the service.
DetachedTask fetchBooks(ReviewListener listener, BooksToFetch& remaining, BooksToFetch list) {
  listener.note({News::sync, News::fetching});
  bool storageAnswers = true;
  for (auto& entry : list.books) {
    const bool isWaiting = entry["status"] == waiting;
    if (!isWaiting && entry["status"] != outdated) continue;
    const bool isNamed = !ReviewedBook(entry).folder.empty();
    if (isNamed && entry["reviewstatus"] == "EdDld") {
      // An interrupted assignment may have left a correction in the storage. Otherwise there is only the
      // author's upload.
      s3::Result lookup;
      if (storageAnswers) lookup = co_await lookUpArchive(entry);
      storageAnswers = storageAnswers && !isStorageError(lookup);
      entry["from"] = !storageAnswers || lookup.isMissing() ? "author" : "storage";
    }
    TemporaryFolder scratch;
    DownloadResult result = DownloadResult::unreadable;
    if (isNamed && (!isFromAuthor(entry) || isUploaded(textAt(entry, "bookXml"))))
      result = co_await downloadBook(listener, entry, scratch / "book.zip", scratch / "book");
    if (result == DownloadResult::noAnswer)
      co_return abortSync(listener, remaining, list, News{News::sync, News::fetch, "", entry});
    if (!storeDownloadedBook(listener, list, entry, result, scratch)) continue;
    entry["status"] = isWaiting ? "Downloaded" : entry["reviewstatus"];
    if (!isWaiting) continue;
    Reply reply = co_await updateRecord(list.booksClass, textAt(entry, "objectId"), newStateOf(entry));
    entry["status"] = statusAfter(reply);
    listener.note({News::sync, News::moved, reply.error, entry});
  }
  moveBooks(listener, remaining, list);
}

// Adds the entries that `entryFor` returns for the books of a query. Returns false if the query has failed.
bool addEntries(ReviewListener listener, const Reply& list, News::Step found, News::Step none, Json& books,
                std::function<std::optional<Json>(const Json&)> entryFor) {
  Json entries = Json::array();
  if (!list.failed())
    for (auto& book : list.result)
      if (auto entry = entryFor(book)) entries.push_back(*entry);
  listener.note({News::sync, entries.empty() && !list.failed() ? none : found, list.error, entries});
  if (list.failed()) listener.end({News::sync, News::list, list.error});
  std::set<std::string> ids;  // of books that have changed their state since the previous query
  for (auto& entry : entries) ids.insert(textAt(entry, "objectId"));
  std::erase_if(books.get_ref<Json::array_t&>(),
                [&](auto& entry) { return ids.contains(textAt(entry, "objectId")); });
  books.insert(books.end(), entries.begin(), entries.end());
  return !list.failed();
}

// Returns the books that the user has. Marks a book as outdated if its newest version isn't on this device,
// or if the copy has unsent corrections by another user.
Task<Json> markOutdated(BooksToFetch list) {
  bool storageAnswers = true;  // after a timeout, the next books don't wait for it again
  for (auto& entry : list.books) {
    if (entry["status"] == waiting) continue;
    s3::Result lookup;
    if (storageAnswers) lookup = co_await lookUpArchive(entry);
    storageAnswers = storageAnswers && !isStorageError(lookup);
    ReviewCopy copy(entry);
    if (storageAnswers) copy.confirmStoredUpload(etagIn(lookup));
    const bool isNewest = storageAnswers ? copy.isNewest(etagIn(lookup)) : ReviewedBook(entry).hasLocalCopy(),
               isWithUser = isWithEditor(entry) || textAt(entry, "reviewer") == list.user;
    if (!isNewest || (isWithUser && !copy.assignTo(list))) entry["status"] = outdated;
  }
  co_await yieldToMainLoop();  // asynchronous even if no request was sent
  co_return list.books;
}

DetachedTask syncAsEditor(ReviewListener listener, BooksToFetch& remaining, std::string editor,
                          std::string booksClass, Json placeholders) {
  auto ownEntry = [placeholders](const Json& book) -> std::optional<Json> {
    if (isNewlySubmitted(book)) return std::nullopt;
    const bool isBack = textAt(book, "reviewstatus") == "RevwrDone";
    Json entry = isBack ? placeholders : Json::object();
    entry.update(listEntry(book, isBack ? "EdProc" : ""));
    return entry;
  };
  auto newEntry = [editor](const Json& book) -> std::optional<Json> {
    Json entry = listEntry(book, "EdDld");
    entry.update(noVerdict());  // the old verdict is about the previous version
    entry.update(with("editor", editor, "reviewer", ""));
    return entry;
  };
  BooksToFetch list{editor, booksClass};
  Reply currentBooks =
      co_await queryAll(booksClass, with("editor", editor, "reviewstatus", with("$ne", "Done")));
  if (!addEntries(listener, currentBooks, News::ownBooks, News::noOwnBooks, list.books, ownEntry)) co_return;
  list.books = co_await markOutdated(list);
  Reply uploaded = co_await queryAll(booksClass, with("status", "Uploaded"));
  if (!addEntries(listener, uploaded, News::newBooks, News::noNewBooks, list.books, newEntry)) co_return;
  fetchBooks(listener, remaining, list);
}

DetachedTask syncAsReviewer(ReviewListener listener, BooksToFetch& remaining, std::string reviewer,
                            std::string booksClass) {
  BooksToFetch list{reviewer, booksClass};
  auto entryIn = [ownList = list](const std::string& next) {
    return [=](const Json& book) -> std::optional<Json> {
      if (!isNewlySubmitted(book)) return listEntry(book, next);
      // Assigns the copy to this reviewer, so that `keepCorrections` finds it: older apps didn't store its
      // user.
      (void)ReviewCopy(book).assignTo(ownList);
      return std::nullopt;
    };
  };
  Reply currentBooks = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "RevwrDld"));
  if (!addEntries(listener, currentBooks, News::takenBooks, News::takenBooks, list.books, entryIn("")))
    co_return;
  list.books = co_await markOutdated(list);
  Reply assigned = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "Assgn2Revwr"));
  if (!addEntries(listener, assigned, News::assignedBooks, News::assignedBooks, list.books,
                  entryIn("RevwrDld")))
    co_return;
  fetchBooks(listener, remaining, list);
}

// ---- Passing books on ----

DetachedTask listReviewers(ReviewListener listener) {
  Reply reviewers = co_await run("getusers", with("reviewrole", "Reviewer"));
  if (reviewers.first().is_null()) co_return listener.end({News::reviewers, News::list, reviewers.error});
  listener.end({News::reviewers, News::done, "", reviewers.result});
}

// Whether the record has all these values. If it has them before a change, only the reply to an earlier
// attempt was lost. The next user may have moved the book to one of the `laterStates` since.
bool hasValues(const Json& submitted, const Json& changes, const std::set<std::string>& laterStates = {}) {
  return std::ranges::all_of(changes.items(), [&](auto& change) {
    const bool isLater =
        change.key() == "reviewstatus" && laterStates.contains(textAt(submitted, "reviewstatus"));
    return change.key() == "updatedAt" || isLater || submitted.value(change.key(), Json()) == change.value();
  });
}

// The parameters for passing a book to its next user.
struct HandOver {
  News::Operation operation;
  std::string booksClass, objectId;
  Json changes;                         // to its record
  std::set<std::string> allowedStates;  // before the change
  std::set<std::string> laterStates;    // to which the next user may have moved the book since
  Json required = Json::object();       // fields that its record has as long as this user has the book
  Json resetFields = Json::object();    // fields to reset
};

// Uploads this device's copy of a book, and changes its record. `packs`: also packs the copy. Otherwise the
// screen has packed it before.
DetachedTask passOn(ReviewListener listener, bool packs, HandOver handOver) {
  auto end = [listener, operation = handOver.operation](News::Step step, const std::string& error,
                                                        const Json& with = {}) {
    listener.end({operation, step, error, with});
  };
  Reply submitted = co_await getObject(handOver.booksClass, handOver.objectId);
  if (submitted.failed()) co_return end(News::book, submitted.error);
  const Json& book = submitted.result;
  handOver.changes["bookXml"] = textAt(book, "bookXml");
  const std::string state = textAt(book, isNewlySubmitted(book) ? "status" : "reviewstatus");
  const bool wasPassedOn = !isNewlySubmitted(book) && hasValues(book, handOver.changes, handOver.laterStates),
             isWithUser = handOver.allowedStates.contains(state);
  if (!hasValues(book, handOver.required) || !(isWithUser || wasPassedOn))
    co_return end(News::state, "", book);

  const s3::Result lookup = co_await lookUpArchive(book);
  if (isStorageError(lookup)) co_return end(News::upload, lookup.error);
  ReviewCopy copy(book);
  copy.confirmStoredUpload(etagIn(lookup));
  const bool isNewest = copy.isNewest(etagIn(lookup));
  if (wasPassedOn && !copy.hasUnsentCorrections()) co_return end(News::done, "", handOver.objectId);
  if (handOver.laterStates.contains(state))
    co_return end(News::state, "", book);  // too late for the corrections
  if (!isNewest) co_return end(News::unread, "", book);

  if (packs) {
    const bool isPacked = co_await packReviewedBook(ReviewedBook(book).folder);
    listener.note({News::packing, isPacked ? News::done : News::pack});
  }
  listener.note({handOver.operation, News::uploading, "", book});
  const Path archive = documents / ReviewedBook(book).archive;
  const std::string version = etagOf(archive);
  if (!copy.recordUpload(version)) co_return end(News::pack, "");
  const s3::Result upload =
      co_await uploadToStorage(reviewStorage(), reviewFolder, archive.name, archive, ifUnchanged(lookup));
  if (upload.isConflict()) co_return end(News::unread, "", book);
  if (!upload.succeeded())
    co_return end(News::upload, upload.error, with("quotaMessage", upload.quotaMessage));
  copy.confirmUpload(version);
  listener.note({handOver.operation, News::uploaded, "", book});

  handOver.changes.update(handOver.resetFields);
  Reply moved = co_await updateRecord(handOver.booksClass, handOver.objectId, handOver.changes);
  if (moved.failed()) co_return end(moved.conflict() ? News::conflict : News::update, moved.error);
  end(News::done, "", handOver.objectId);
}

DetachedTask reject(ReviewListener listener, std::string booksClass, std::string objectId,
                    std::string letter) {
  auto end = [listener](News::Step step, const std::string& error, const Json& with) {
    listener.end({News::rejection, step, error, with});
  };
  Json changes =
      with("status", "Rejected", "reviewstatus", "Done", "comments", letter, "updatedAt", unixTime());
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return end(News::book, submitted.error, {});
  const Json& book = submitted.result;
  changes["bookXml"] = textAt(book, "bookXml");
  if (!hasValues(book, changes)) {
    const bool isRejected = hasValues(book, only(changes, {"status", "reviewstatus"}));  // with any letter
    if (!isWithEditor(book) && !isRejected) co_return end(News::state, "", book);
    const News here = co_await checkNewestVersion(News::rejection, book);
    if (here.step != News::done) co_return listener.end(here);
    Reply published = co_await findInStore("BooksPublished", book);
    if (published.failed()) co_return end(News::book, published.error, {});
    if (isInStore(published.first())) co_return end(News::inStore, "", book);
    Reply moved = co_await updateObject(booksClass, objectId, changes);
    if (moved.failed())
      co_return end(moved.conflict() ? News::conflict : News::update, moved.error, objectId);
  }
  ReviewCopy(book).markFinished();
  end(News::done, "", objectId);
}

DetachedTask packBook(ReviewListener listener, std::string folder) {
  const bool isPacked = co_await packReviewedBook(folder);
  listener.end({News::packing, isPacked ? News::done : News::pack});
}

}  // namespace

Task<News> checkNewestVersion(News::Operation operation, Json submitted) {
  const s3::Result lookup = co_await lookUpArchive(submitted);
  if (isStorageError(lookup)) co_return News{operation, News::book, lookup.error};
  const bool isNewest = ReviewCopy(submitted).isNewest(etagIn(lookup));
  co_return News{operation, isNewest ? News::done : News::unread, "", submitted};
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
  if (!hasReviewRole(session, "Editor")) return listener.end({News::sync, News::notEditor});
  implementation_->booksToFetch = {};
  syncAsEditor(listener, implementation_->booksToFetch, textAt(session, "username"), booksClass,
               implementation_->generation.reviewPlaceholders);
}

void CloudClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Reviewer")) return listener.end({News::sync, News::notReviewer});
  implementation_->booksToFetch = {};
  syncAsReviewer(listener, implementation_->booksToFetch, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({News::reviewers, News::notEditor});
  listReviewers(listener);
}

void CloudClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                     const std::string& objectId,
                                                     const std::string& reviewer) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({News::assignment, News::notEditor});
  passOn(listener, implementation_->generation.packsReviewedBooks,
         {.operation = News::assignment,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = with("reviewstatus", "Assgn2Revwr", "reviewer", reviewer, "updatedAt", unixTime()),
          // "Uploaded": the author has submitted the book again, and she is told to sync.
          .allowedStates = {"EdDld", "EdProc", "Uploaded"},
          .laterStates = {"RevwrDld", "RevwrDone"},
          .resetFields = noVerdict()});
}

void CloudClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                               const std::string& objectId, const std::string& letter) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Editor")) return listener.end({News::rejection, News::notEditor});
  reject(listener, booksClass, objectId, letter);
}

void CloudClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                 const std::string& objectId, const std::string& verdict,
                                                 const std::string& comments,
                                                 const std::string& reviewcomments) {
  const ReviewListener listener = implementation_->generation.reviewListener;
  if (!hasReviewRole(session, "Reviewer")) return listener.end({News::verdict, News::notReviewer});
  if (verdict.empty()) return listener.end({News::verdict, News::noVerdict});
  if (verdict != "Approved" && verdict != "Rejected")
    return listener.end({News::verdict, News::wrongVerdict});
  if (comments.empty()) return listener.end({News::verdict, News::input});
  Json review = with("reviewstatus", "RevwrDone", "revwrbookstatus", verdict, "revwrbookcomments", comments,
                     "updatedAt", unixTime());
  if (!reviewcomments.empty()) review["reviewcomments"] = reviewcomments;
  passOn(listener, implementation_->generation.packsReviewedBooks,
         {.operation = News::verdict,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = review,
          .allowedStates = {"RevwrDld", "RevwrDone"},  // he can correct his verdict until the editor syncs
          .laterStates = {"EdProc", "Done"},
          .required = with("reviewer", textAt(session, "username"))});
}

void CloudClient::ReviewModedownloadFileNext() {
  const BooksToFetch remaining = std::exchange(implementation_->booksToFetch, {});
  if (!remaining.booksClass.empty())
    fetchBooks(implementation_->generation.reviewListener, implementation_->booksToFetch, remaining);
}

void CloudClient::createZipFile(const std::string& folder) {
  packBook(implementation_->generation.reviewListener, folder);
}

}  // namespace app
