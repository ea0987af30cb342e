// The review of submitted books. README.md draws the life of a book: in whose hands it is, by its
// `reviewstatus`, and where it lies then.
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
  archive = getLastPart(address.substr(0, address.find_first_of("?#")), '/');  // what follows names no file
  if (archive.size() > 4) folder = archive.substr(0, archive.size() - 4);
  if (!isPathPart(folder)) archive = folder = "";
}

bool ReviewedBook::isHere() const {  // a full disk may have left an empty folder
  return !folder.empty() && !listFolder(documents / ("Review/" + folder)).empty();
}

namespace {

const std::string reviewFolder = "VYP/Review/";
s3::Bucket reviewStorage() {
  return {setting("reviewBucket"), setting("storageHost"), backend::sessionToken()};
}

// What the review storage has of a book; the answer names its version.
Awaited<std::string> inStorage(const Json& submitted) {
  return lookedUp(reviewStorage(), reviewFolder, ReviewedBook(submitted).archive);
}
bool isSilent(const std::string& there) { return !s3::succeeded(there) && there != "404"; }
std::string versionIn(const std::string& there) { return there == "404" ? "" : s3::getEtagFromStatus(there); }

const std::string received =
    "Dear Author,/nThank you for submitting your book. We are currently reviewing your book. We will get "
    "back to you shortly./nRegards,/nJubra N Grow Team";

// ---- Fetching the books that wait ----

// What becomes of a book of the list stands in its `status` there.
const std::string waiting = "Initialized";  // is fetched, and then moves on to its next `reviewstatus`
const std::string outdated = "Old";         // in hand, but its newest version isn't here: is only fetched
const std::string moved = "Downloaded_UpdatedObjectSuccessful", notMoved = "Downloaded_UpdatedObjectFailed";
const std::string unreadable = "Unreadable", noRoomHere = "Unkept", takenByOthers = "Taken";  // left out

// Its author has sent it, for the first time or again: whoever had it in hand has it no more.
bool waitsForAnyEditor(const Json& book) { return textAt(book, "status") == "Uploaded"; }

// A book of the list: one in hand, or one that waits for its `next` state.
Json entryOf(const Json& book, const std::string& next = "") {
  Json entry = Json::object();
  for (auto field : {"objectId", "title", "username", "bookXml", "editor", "reviewer", "revwrbookstatus",
                     "revwrbookcomments", "reviewcomments"})
    if (!textAt(book, field).empty()) entry[field] = book[field];
  entry["updatedAt"] = valueAt(book, "updatedAt");
  entry["reviewstatus"] = next.empty() ? textAt(book, "reviewstatus") : next;
  entry["status"] = next.empty() ? textAt(book, "reviewstatus") : waiting;
  return entry;
}

// A reviewer's verdict, as long as none has read the book.
Json noVerdict() { return with("revwrbookstatus", "", "revwrbookcomments", "", "reviewcomments", ""); }

Json newStateOf(const Json& entry) {
  Json changes = with("reviewstatus", entry["reviewstatus"], "updatedAt", clockTime());
  changes["bookXml"] = entry["bookXml"];
  if (entry["reviewstatus"] != "EdDld") return changes;
  changes["status"] = "Reviewing";
  changes["comments"] = received;
  changes["editor"] = entry["editor"];
  changes["reviewer"] = "";
  changes.update(noVerdict());
  return changes;
}

// Older services let no reviewer name the `bookXml` that he has read.
AwaitedReply movedOn(std::string booksClass, std::string objectId, Json changes) {
  Reply reply = co_await updateObject(booksClass, objectId, changes);
  if (reply.error == "You are not allowed to do this.") {
    changes.erase("bookXml");
    reply = co_await updateObject(booksClass, objectId, changes);
  }
  co_return reply;
}

// An address that an author's app got from the service. Any other could lead the editor's app anywhere, and
// one with ":///" is never asked for, which would look as if the services were silent.
bool isUploaded(const std::string& address) {
  if (address.find(":///") != address.npos) return false;
  return address.starts_with("https://" + setting("applicationId") + "/") ||
         address.starts_with(setting("webAddress") + "/");
}

bool isFromAuthor(const Json& entry) { return textAt(entry, "from") == "author"; }

enum class Fetched { whole, unreadable, noRoom, noAnswer };

// Asks once for a book's archive: the author's upload, or what stands in the review storage.
Awaited<Fetched> archiveOf(ReviewTeller tell, Json entry, Path archive) {
  Fetched result = Fetched::whole;
  if (isFromAuthor(entry)) {
    tell.note({News::sync, News::askingServer, "", entry});
    HttpAnswer answer = co_await fetched(textAt(entry, "bookXml"), archive);
    const bool isRefused = answer.error.empty() && answer.status < 500;
    if (!answer.ok())
      result = answer.error == fileNotWritten ? Fetched::noRoom
               : isRefused                    ? Fetched::unreadable
                                              : Fetched::noAnswer;
  } else {
    tell.note({News::sync, News::askingStorage, "", entry});
    std::string status = co_await stored(reviewStorage(), reviewFolder, ReviewedBook(entry).archive, archive);
    if (!s3::succeeded(status))
      result = status == fileNotWritten ? Fetched::noRoom
               : status == "404"        ? Fetched::unreadable
                                        : Fetched::noAnswer;
    tell.note({News::sync, News::storageAnswered, result == Fetched::whole ? "" : status, entry});
  }
  tell.note({News::sync, News::fetched, result == Fetched::whole ? "" : "failed", entry});
  co_return result;
}

// Tries four times to get a book, and unpacks it. What has come and can't be read, or finds no room, would be
// no better the next time.
Awaited<Fetched> bookOf(ReviewTeller tell, Json entry, Path archive, Path unpackedBook) {
  Fetched result = Fetched::noAnswer;
  for (int tries = 0; tries < 4 && result == Fetched::noAnswer; ++tries) {
    result = co_await archiveOf(tell, entry, archive);
    if (result == Fetched::whole) {
      tell.note({News::sync, News::unpacking, "", entry});
      const UnzipError error = co_await unpacking(archive, unpackedBook, projectLimits);
      if (!error) break;
      tell.note({News::sync, News::notUnpacked});
      result = error == diskFull ? Fetched::noRoom : Fetched::unreadable;
    }
    const bool isLast = tries == 3 || result != Fetched::noAnswer;
    tell.note({News::sync, isLast ? News::fetchingNoMore : News::fetchingAgain, "", tries});
  }
  co_return result;
}

// Of a book that is here, once the service has been asked to move it to its next state.
std::string statusAfter(const Reply& reply) {
  if (!reply.failed()) return moved;
  if (reply.overtaken()) return takenByOthers;
  return reply.error == "Resource Not Found" ? unreadable  // or its record has no room left
                                             : notMoved;
}

// Of books that the list doesn't show any more, what was corrected here becomes books of the user's own.
void keepCorrections(BooksToFetch& list) {
  std::set<std::string> shown;
  for (auto& entry : list.books) shown.insert(textAt(entry, "objectId"));
  for (auto& note : listFolder(documents / "ReviewVersions")) {
    const std::string id = note.substr(0, note.rfind('.'));
    if (shown.contains(id)) continue;
    ReviewCopy copy(with("objectId", id));
    const auto title = copy.isOf(list) ? copy.leave() : std::nullopt;
    if (title) list.kept.push_back(*title);
  }
}

// After all else: of several messages only the newest is seen, and this one says where somebody's work is.
void tellOfKept(ReviewTeller tell, BooksToFetch& left) {
  std::string titles;
  for (auto& title : std::exchange(left.kept, {})) titles += (titles.empty() ? "\"" : ", \"") + title + "\"";
  if (!titles.empty()) tell.note({News::sync, News::kept, "", with("title", titles)});
}

void deliverList(ReviewTeller tell, BooksToFetch& left, BooksToFetch list) {
  auto leaveOut = [&](const std::string& status) {
    return std::erase_if(list.books.get_ref<Json::array_t&>(),
                         [&](auto& entry) { return entry["status"] == status; });
  };
  leaveOut(takenByOthers);
  const auto damaged = leaveOut(unreadable), tooMany = leaveOut(noRoomHere);
  keepCorrections(list);
  left = list;
  tell({News::sync, News::done, "", list.books});
  if (damaged > 0) tell.note({News::sync, News::damaged, "", damaged});
  if (tooMany > 0) tell.note({News::sync, News::tooMany});
  tellOfKept(tell, left);
}

// The services don't answer, or refuse. Only an older client goes on with what is left.
void breakOff(ReviewTeller tell, BooksToFetch& left, const BooksToFetch& list, const News& why) {
  left = list;
  tell(why);
  tellOfKept(tell, left);
}

// Tells the service once more of the books that it hasn't moved to their next state, and delivers the list.
Chain moveBooks(ReviewTeller tell, BooksToFetch& left, BooksToFetch list) {
  int errors = 0;
  Ms answered = now();  // an answer that never comes takes half a minute each time
  for (auto& entry : list.books) {
    while (entry["status"] == notMoved) {
      Reply reply = co_await movedOn(list.booksClass, textAt(entry, "objectId"), newStateOf(entry));
      entry["status"] = statusAfter(reply);
      if (entry["status"] != notMoved) {
        answered = now();
        continue;
      }
      tell.note({News::sync, News::notMoved});
      if (reply.refused || errors > 50 || now() - answered > 2min) {
        tell.note({News::sync, News::movingNoMore});
        co_return breakOff(tell, left, list, News{News::sync, News::update});
      }
      tell.note({News::sync, News::movingAgain, "", errors++});
    }
  }
  deliverList(tell, left, list);
}

// What has come of a book takes the place of the copy that is here. False: the list leaves the book out.
bool takeFetched(ReviewTeller tell, BooksToFetch& list, Json& entry, Fetched result,
                 const Arrivals& arrivals) {
  auto taken = ReviewCopy::notTaken;
  if (result == Fetched::whole) {
    const std::string version = isFromAuthor(entry) ? "" : versionOf(arrivals / "book.zip");
    taken = ReviewCopy(entry).take(arrivals / "book", version, list);
  }
  if (taken == ReviewCopy::notTaken)
    entry["status"] = result == Fetched::unreadable ? unreadable : noRoomHere;
  if (taken == ReviewCopy::takenBesideCorrections) list.kept.push_back(textAt(entry, "title"));
  if (taken == ReviewCopy::takenWithBothLetters) tell.note({News::sync, News::bothLetters, "", entry});
  return taken != ReviewCopy::notTaken;
}

// Fetches the books of the list that are waiting or outdated, one after another, and tells the service that
// the waiting ones are here.
Chain fetchBooks(ReviewTeller tell, BooksToFetch& left, BooksToFetch list) {
  tell.note({News::sync, News::fetching});
  bool answers = true;  // the storage
  for (auto& entry : list.books) {
    const bool isWaiting = entry["status"] == waiting;
    if (!isWaiting && entry["status"] != outdated) continue;
    const bool isNamed = !ReviewedBook(entry).folder.empty();
    if (isNamed && entry["reviewstatus"] == "EdDld") {
      // An assignment that broke off may have left a correction there. Else only the author's upload exists.
      std::string there;
      if (answers) there = co_await inStorage(entry);
      answers = !isSilent(there);
      entry["from"] = !answers || there == "404" ? "author" : "storage";
    }
    Arrivals arrivals;
    Fetched result = Fetched::unreadable;
    if (isNamed && (!isFromAuthor(entry) || isUploaded(textAt(entry, "bookXml"))))
      result = co_await bookOf(tell, entry, arrivals / "book.zip", arrivals / "book");
    if (result == Fetched::noAnswer)
      co_return breakOff(tell, left, list, News{News::sync, News::fetch, "", entry});
    if (!takeFetched(tell, list, entry, result, arrivals)) continue;
    entry["status"] = isWaiting ? "Downloaded" : entry["reviewstatus"];
    if (!isWaiting) continue;
    Reply reply = co_await movedOn(list.booksClass, textAt(entry, "objectId"), newStateOf(entry));
    entry["status"] = statusAfter(reply);
    tell.note({News::sync, News::moved, reply.error, entry});
  }
  moveBooks(tell, left, list);
}

// Adds the books of one of the service's lists, as `entryFor` makes them. False: there is no such list.
bool takeList(ReviewTeller tell, const Reply& list, News::Step some, News::Step none, Json& books,
              std::function<std::optional<Json>(const Json&)> entryFor) {
  Json entries = Json::array();
  if (!list.failed())
    for (auto& book : list.result)
      if (auto entry = entryFor(book)) entries.push_back(*entry);
  tell.note({News::sync, entries.empty() && !list.failed() ? none : some, list.error, entries});
  if (list.failed()) tell({News::sync, News::list, list.error});
  std::set<std::string> ids;  // of books that have gone on since the list before was asked for
  for (auto& entry : entries) ids.insert(textAt(entry, "objectId"));
  std::erase_if(books.get_ref<Json::array_t&>(),
                [&](auto& entry) { return ids.contains(textAt(entry, "objectId")); });
  books.insert(books.end(), entries.begin(), entries.end());
  return !list.failed();
}

// The books in the user's hands, of which those are outdated whose newest version isn't here.
Awaited<Json> withOutdated(BooksToFetch list) {
  bool answers = true;  // the storage: else each book would take as long as its silence
  for (auto& entry : list.books) {
    if (entry["status"] == waiting) continue;
    std::string there;
    if (answers) there = co_await inStorage(entry);
    answers = !isSilent(there);
    ReviewCopy copy(entry);
    const bool isNewest = answers ? copy.isNewest(versionIn(there)) : ReviewedBook(entry).isHere(),
               isInHand = isWithEditor(entry) || textAt(entry, "reviewer") == list.user;
    if (!isNewest || (isInHand && !copy.goesTo(list))) entry["status"] = outdated;
  }
  co_await later();  // also when nobody is asked
  co_return list.books;
}

Chain syncAsEditor(ReviewTeller tell, BooksToFetch& left, std::string editor, std::string booksClass,
                   Json unsaid) {
  auto ownEntry = [unsaid](const Json& book) -> std::optional<Json> {
    if (waitsForAnyEditor(book)) return std::nullopt;
    const bool isBack = textAt(book, "reviewstatus") == "RevwrDone";
    Json entry = isBack ? unsaid : Json::object();
    entry.update(entryOf(book, isBack ? "EdProc" : ""));
    return entry;
  };
  auto newEntry = [editor](const Json& book) -> std::optional<Json> {
    Json entry = entryOf(book, "EdDld");
    entry.update(noVerdict());  // what was said is about the version before
    entry.update(with("editor", editor, "reviewer", ""));
    return entry;
  };
  BooksToFetch list{editor, booksClass};
  Reply inHand = co_await queryAll(booksClass, with("editor", editor, "reviewstatus", with("$ne", "Done")));
  if (!takeList(tell, inHand, News::ownBooks, News::noOwnBooks, list.books, ownEntry)) co_return;
  list.books = co_await withOutdated(list);
  Reply uploaded = co_await queryAll(booksClass, with("status", "Uploaded"));
  if (!takeList(tell, uploaded, News::newBooks, News::noNewBooks, list.books, newEntry)) co_return;
  fetchBooks(tell, left, list);
}

Chain syncAsReviewer(ReviewTeller tell, BooksToFetch& left, std::string reviewer, std::string booksClass) {
  BooksToFetch list{reviewer, booksClass};
  auto entryIn = [mine = list](const std::string& next) {
    return [=](const Json& book) -> std::optional<Json> {
      if (!waitsForAnyEditor(book)) return entryOf(book, next);
      // So that `keepCorrections` finds his copy: older apps haven't noted whose it is.
      (void)ReviewCopy(book).goesTo(mine);
      return std::nullopt;
    };
  };
  Reply inHand = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "RevwrDld"));
  if (!takeList(tell, inHand, News::takenBooks, News::takenBooks, list.books, entryIn(""))) co_return;
  list.books = co_await withOutdated(list);
  Reply assigned = co_await queryAll(booksClass, with("reviewer", reviewer, "reviewstatus", "Assgn2Revwr"));
  if (!takeList(tell, assigned, News::assignedBooks, News::assignedBooks, list.books, entryIn("RevwrDld")))
    co_return;
  fetchBooks(tell, left, list);
}

// ---- Handing on ----

Chain listReviewers(ReviewTeller tell) {
  Reply reviewers = co_await run("getusers", with("reviewrole", "Reviewer"));
  if (reviewers.first().is_null()) co_return tell({News::reviewers, News::list, reviewers.error});
  tell({News::reviewers, News::done, "", reviewers.result});
}

// Whether the record says all this already: then only the reply to these changes got lost. Whoever has the
// book now may have brought it to one of the `later` states.
bool says(const Json& submitted, const Json& changes, const std::set<std::string>& later = {}) {
  return std::ranges::all_of(changes.items(), [&](auto& change) {
    const bool isLater = change.key() == "reviewstatus" && later.contains(textAt(submitted, "reviewstatus"));
    return change.key() == "updatedAt" || isLater || submitted.value(change.key(), Json()) == change.value();
  });
}

// A book that goes from one hand to the next.
struct HandOver {
  News::Task task;
  std::string booksClass, objectId;
  Json changes;                       // of its record
  std::set<std::string> from, later;  // the states that it may have before, and those that come after
  Json mine = Json::object();         // what its record says as long as it is in the user's hands
  Json cleared = Json::object();      // what doesn't hold any more
};

// A client that packs by itself does it right before.
Chain handOn(ReviewTeller tell, bool packs, HandOver over) {
  auto end = [tell, task = over.task](News::Step step, const std::string& error, const Json& with = {}) {
    tell({task, step, error, with});
  };
  Reply submitted = co_await getObject(over.booksClass, over.objectId);
  if (submitted.failed()) co_return end(News::book, submitted.error);
  const Json& book = submitted.result;
  over.changes["bookXml"] = textAt(book, "bookXml");
  const std::string state = textAt(book, waitsForAnyEditor(book) ? "status" : "reviewstatus");
  const bool wasHandedOn = !waitsForAnyEditor(book) && says(book, over.changes, over.later),
             isInHand = over.from.contains(state);
  if (!says(book, over.mine) || !(isInHand || wasHandedOn)) co_return end(News::state, "", book);

  const std::string there = co_await inStorage(book);
  if (isSilent(there)) co_return end(News::upload, there);
  ReviewCopy copy(book);
  const bool isNewest = copy.isNewest(versionIn(there));
  if (wasHandedOn && !copy.isCorrected()) co_return end(News::done, "", over.objectId);
  if (over.later.contains(state)) co_return end(News::state, "", book);  // too late for the corrections
  if (!isNewest) co_return end(News::unread, "", book);

  if (packs) {
    const bool isWhole = co_await packReviewedBook(ReviewedBook(book).folder);
    tell.note({News::packing, isWhole ? News::done : News::pack});
  }
  tell.note({over.task, News::uploading, "", book});
  const Path archive = documents / ReviewedBook(book).archive;
  const std::string version = versionOf(archive);
  if (!copy.leavesAs(version)) co_return end(News::pack, "");
  const std::string status =
      co_await sent(reviewStorage(), reviewFolder, archive.name, archive, onlyOver(there));
  if (status == overtakenStatus) co_return end(News::unread, "", book);
  if (!s3::succeeded(status)) co_return end(News::upload, status);
  copy.hasArrivedAs(version);
  tell.note({over.task, News::uploaded, "", book});

  over.changes.update(over.cleared);
  Reply moved = co_await movedOn(over.booksClass, over.objectId, over.changes);
  if (moved.failed()) co_return end(moved.overtaken() ? News::overtaken : News::update, moved.error);
  end(News::done, "", over.objectId);
}

Chain reject(ReviewTeller tell, std::string booksClass, std::string objectId, std::string letter) {
  auto end = [tell](News::Step step, const std::string& error, const Json& with) {
    tell({News::rejection, step, error, with});
  };
  Json changes =
      with("status", "Rejected", "reviewstatus", "Done", "comments", letter, "updatedAt", clockTime());
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return end(News::book, submitted.error, {});
  const Json& book = submitted.result;
  changes["bookXml"] = textAt(book, "bookXml");
  if (!says(book, changes)) {
    const bool isRejected = says(book, only(changes, {"status", "reviewstatus"}));  // with another letter
    if (!isWithEditor(book) && !isRejected) co_return end(News::state, "", book);
    const News here = co_await newestHere(News::rejection, book);
    if (here.step != News::done) co_return tell(here);
    Reply published = co_await placeInStore("BooksPublished", book);
    if (published.failed()) co_return end(News::book, published.error, {});
    if (isInStore(published.first())) co_return end(News::inStore, "", book);
    Reply moved = co_await updateObject(booksClass, objectId, changes);
    if (moved.failed())
      co_return end(moved.overtaken() ? News::overtaken : News::update, moved.error, objectId);
  }
  ReviewCopy(book).isJudged();
  end(News::done, "", objectId);
}

Chain packBook(ReviewTeller tell, std::string folder) {
  const bool isWhole = co_await packReviewedBook(folder);
  tell({News::packing, isWhole ? News::done : News::pack});
}

}  // namespace

Awaited<News> newestHere(News::Task task, Json submitted) {
  const std::string there = co_await inStorage(submitted);
  if (isSilent(there)) co_return News{task, News::book, there};
  const bool isNewest = ReviewCopy(submitted).isNewest(versionIn(there));
  co_return News{task, isNewest ? News::done : News::unread, "", submitted};
}

Awaited<bool> packReviewedBook(const std::string& folder) {
  if (!isPathPart(folder)) return Awaited<bool>([](auto done) { post([=] { done(false); }); });
  // The icon for the store stands beside the author's pictures.
  auto belongs = [icon = folder + "-ic.jpg"](const std::string& file) {
    return file.find(".xml") != file.npos || (hasPictureName(file) && file != icon);
  };
  return packProject(documents / ("Review/" + folder), documents / (folder + ".zip"), belongs);
}

void CloudClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::sync, News::notEditor});
  inside_->booksToFetch = {};
  syncAsEditor(tell, inside_->booksToFetch, textAt(session, "username"), booksClass,
               inside_->generation.unsaidReview);
}

void CloudClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::sync, News::notReviewer});
  inside_->booksToFetch = {};
  syncAsReviewer(tell, inside_->booksToFetch, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::reviewers, News::notEditor});
  listReviewers(tell);
}

void CloudClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                     const std::string& objectId,
                                                     const std::string& reviewer) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::assignment, News::notEditor});
  handOn(tell, inside_->generation.packsReviewedBooks,
         {.task = News::assignment,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = with("reviewstatus", "Assgn2Revwr", "reviewer", reviewer, "updatedAt", clockTime()),
          .from = {"EdDld", "EdProc", "Uploaded"},  // sent again: she is told to sync
          .later = {"RevwrDld", "RevwrDone"},
          .cleared = noVerdict()});
}

void CloudClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                               const std::string& objectId, const std::string& letter) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::rejection, News::notEditor});
  reject(tell, booksClass, objectId, letter);
}

void CloudClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                 const std::string& objectId, const std::string& verdict,
                                                 const std::string& comments,
                                                 const std::string& reviewcomments) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::verdict, News::notReviewer});
  if (verdict.empty()) return tell({News::verdict, News::noVerdict});
  if (verdict != "Approved" && verdict != "Rejected") return tell({News::verdict, News::wrongVerdict});
  if (comments.empty()) return tell({News::verdict, News::input});
  Json review = with("reviewstatus", "RevwrDone", "revwrbookstatus", verdict, "revwrbookcomments", comments,
                     "updatedAt", clockTime());
  if (!reviewcomments.empty()) review["reviewcomments"] = reviewcomments;
  handOn(tell, inside_->generation.packsReviewedBooks,
         {.task = News::verdict,
          .booksClass = booksClass,
          .objectId = objectId,
          .changes = review,
          .from = {"RevwrDld", "RevwrDone"},  // until the editor has fetched it
          .later = {"EdProc", "Done"},
          .mine = with("reviewer", textAt(session, "username"))});
}

void CloudClient::ReviewModedownloadFileNext() {
  const BooksToFetch left = std::exchange(inside_->booksToFetch, {});
  if (!left.booksClass.empty()) fetchBooks(inside_->generation.tellReview, inside_->booksToFetch, left);
}

void CloudClient::createZipFile(const std::string& folder) {
  packBook(inside_->generation.tellReview, folder);
}

}  // namespace app
